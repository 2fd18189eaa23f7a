#include "backend/routes.h"

namespace zrv {

namespace {

using enum Access;

// clang-format off
constexpr Route ROUTES[] = {
  // method    path                                access   request                        answer                      handler
  {"GET",    "/v1/config",                         anybody, "",                            "ConfigDto",                show_config},
  {"GET",    "/v1/client-policy",                  anybody, "",                            "",                         show_policy},
  {"POST",   "/v1/auth/guest",                     anybody, "GuestRequest",                "SessionDto",               sign_up_guest},
  {"POST",   "/v1/auth/refresh",                   anybody, "RefreshRequest",              "SessionDto",               refresh_session},
  {"POST",   "/v1/auth/email/start",               anybody, "EmailStartRequest",           "",                         start_email},
  {"POST",   "/v1/auth/email/verify",              anybody, "EmailVerifyRequest",          "SessionDto",               verify_email},
  {"POST",   "/v1/account/name",                   player,  "NameRequest",                 "NameDto",                  claim_name},
  {"POST",   "/v1/account/confirmation",           player,  "DeletionConfirmationRequest", "DeletionConfirmationDto",  confirm_deletion},
  {"DELETE", "/v1/account",                        player,  "DeleteAccountRequest",        "DeletionDto",              delete_account},

  {"GET",    "/v1/profile",                        player,  "",                            "ProfileDto",               show_profile},
  {"POST",   "/v1/profile/avatar",                 player,  "AvatarRequest",               "ProfileDto",               save_avatar},
  {"POST",   "/v1/profile/loadout",                player,  "LoadoutDto",                  "ProfileDto",               save_loadout},
  {"POST",   "/v1/profile/cosmetics/equip",        player,  "",                            "ProfileDto",               equip_cosmetic},
  {"POST",   "/v1/profile/cosmetics/unlock",       player,  "CosmeticUnlockRequest",       "ProfileDto",               unlock_tag},
  {"POST",   "/v1/profile/cosmetics/upgrade",      player,  "",                            "",                         upgrade_skin},
  {"GET",    "/v1/heroes",                         player,  "",                            "HeroCatalogDto",           show_heroes},
  {"POST",   "/v1/profile/hero",                   player,  "HeroChoiceRequest",           "ProfileDto",               choose_hero},
  {"POST",   "/v1/heroes/unlock",                  player,  "HeroChoiceRequest",           "ProfileDto",               unlock_hero},

  {"GET",    "/v1/store",                          player,  "",                            "StoreDto",                 show_store},
  {"POST",   "/v1/store/buy",                      player,  "BuyRequest",                  "ProfileDto",               buy_item},
  {"POST",   "/v1/store/whop/checkout",            player,  "",                            "CheckoutDto",              check_out},
  {"GET",    "/v1/store/zinq",                     player,  "",                            "",                         show_zinq},
  {"POST",   "/v1/store/zinq/checkout",            player,  "CheckoutRequest",             "",                         order_zinq},
  {"GET",    "/v1/store/zinq/orders/*",            player,  "",                            "",                         show_zinq_order},
  {"GET",    "/v1/store/crypto",                   player,  "",                            "",                         show_crypto},
  {"POST",   "/v1/store/crypto/checkout",          player,  "",                            "",                         order_crypto},
  {"GET",    "/v1/store/crypto/orders/*",          player,  "",                            "",                         show_crypto_order},

  {"POST",   "/v1/rooms",                          player,  "CreateRoomRequest",           "RoomDto",                  create_room},
  {"POST",   "/v1/rooms/join",                     player,  "JoinRoomRequest",             "RoomDto",                  join_room},
  {"GET",    "/v1/rooms/*",                        player,  "",                            "RoomDto",                  show_room},
  {"POST",   "/v1/rooms/*/ready",                  player,  "ReadyRequest",                "RoomDto",                  set_ready},
  {"POST",   "/v1/rooms/*/settings",               player,  "RoomSettingsRequest",         "RoomDto",                  change_room},
  {"POST",   "/v1/rooms/*/leave",                  player,  "LeaveRequest",                "RoomDto",                  leave_room},
  {"POST",   "/v1/rooms/*/start",                  player,  "StartRequest",                "AllocationDto",            start_room},
  {"GET",    "/v1/rooms/*/allocation",             player,  "",                            "AllocationDto",            show_room_allocation},

  {"POST",   "/v1/queue",                          player,  "QueueRequest",                "AllocationDto",            queue_up},
  {"DELETE", "/v1/queue/*",                        player,  "",                            "AcknowledgementDto",       leave_queue},
  {"GET",    "/v1/allocations/*",                  player,  "",                            "AllocationDto",            show_allocation},
  {"POST",   "/v1/matches/*/admission",            player,  "",                            "AdmissionDto",             admit},
  {"GET",    "/v1/matches/*/result",               player,  "",                            "",                         show_result},

  {"POST",   "/internal/servers/register",         server,  "",                            "ServerLeaseDto",           register_server},
  {"POST",   "/internal/servers/*/heartbeat",      server,  "",                            "ServerLeaseDto",           take_heartbeat},
  {"GET",    "/internal/servers/*/assignment",     server,  "",                            "ProcessAssignmentDto",     show_assignment},
  {"POST",   "/internal/admissions/consume",       server,  "",                            "",                         consume_ticket},
  {"POST",   "/internal/matches/*/seats/expire",   server,  "",                            "",                         expire_seat},
  {"POST",   "/internal/matches/*/results",        server,  "ResultSubmission",            "",                         take_result},

  {"POST",   "/internal/feedback/*",               server,  "",                            "",                         answer_feedback},

  {"POST",   "/v1/presence/heartbeat",             player,  "",                            "",                         take_presence},
  {"POST",   "/v1/presence/leave",                 player,  "",                            "",                         leave_presence},
  {"GET",    "/v1/public/stats",                   anybody, "",                            "",                         show_statistics},
  {"POST",   "/v1/reward-intents",                 player,  "RewardIntentRequest",         "RewardIntentDto",          reserve_reward},
  {"GET",    "/v1/reward-intents/*",               player,  "",                            "RewardIntentDto",          show_reward},
  {"GET",    "/v1/callbacks/admob",                anybody, "",                            "",                         take_watched_ad},
  {"GET",    "/v1/measurement/context",            player,  "",                            "MeasurementContextDto",    show_measurement},
  {"GET",    "/v1/experiments/*/assignment",       player,  "",                            "AssignmentDto",            show_experiment},
  {"POST",   "/v1/events",                         player,  "EventBatch",                  "EventAcceptedDto",         take_events},
  {"POST",   "/v1/feedback",                       player,  "FeedbackRequest",             "FeedbackReceiptDto",       take_feedback},
  {"GET",    "/v1/feedback/mine",                  player,  "",                            "FeedbackListDto",          show_feedback},
  {"POST",   "/v1/reports",                        player,  "ReportRequest",               "ReportDto",                take_report},
  {"POST",   "/v1/blocks",                         player,  "BlockRequest",                "AcknowledgementDto",       block_player},
};
// clang-format on

// Takes the text up to the next "/" off the front.
std::string_view take_part(std::string_view& path) {
  const std::size_t end = path.find('/');
  const std::string_view part = path.substr(0, end);
  path = end == std::string_view::npos ? std::string_view() : path.substr(end + 1);
  return part;
}

bool matches(std::string_view pattern, std::string_view path, std::vector<std::string>& ids) {
  ids.clear();
  while (!pattern.empty() && !path.empty()) {
    const std::string_view expected = take_part(pattern);
    const std::string_view found = take_part(path);
    if (expected == "*" && !found.empty()) {
      ids.emplace_back(found);
    } else if (expected != found) {
      return false;
    }
  }
  return pattern.empty() && path.empty();
}

}  // namespace

const Route* find_route(std::string_view method, std::string_view path, std::vector<std::string>& ids) {
  for (const Route& route : ROUTES) {
    if (route.method == method && matches(route.path, path, ids)) return &route;
  }
  return nullptr;
}

}  // namespace zrv
