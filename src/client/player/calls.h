// Every call that the client makes to the backend.
#pragma once

#include <cstdint>
#include <string_view>

#include "base/json_fwd.h"

namespace zrv {

struct ApiRequest;

struct BackendCall {
  enum class Kind : std::uint8_t {
    plain,
    owned,  // tells what the player has, so it is read again when that changes meanwhile
    pays,   // spends it, so it must never happen twice
    plays,  // leads into a match, so everything for one is loaded before
  };

  std::string_view method;
  std::string_view path;     // "*" stands for an id
  std::string_view request;  // record of the contracts; empty: the body is sent as it is
  std::string_view answer;   // the same for a success
  Kind kind = Kind::plain;
};

ApiRequest make_request(const BackendCall& call, Json body, std::string_view id = "");

namespace calls {

using enum BackendCall::Kind;

// clang-format off
inline constexpr BackendCall
  // name             method    path                             request                  answer                kind
  config           {"GET",    "/v1/config?protocol_version=*", "",                      "ConfigDto"},
  guest            {"POST",   "/v1/auth/guest",                "GuestRequest",          "SessionDto"},
  email_start      {"POST",   "/v1/auth/email/start",          "EmailStartRequest",     ""},
  email_verify     {"POST",   "/v1/auth/email/verify",         "EmailVerifyRequest",    "SessionDto"},
  name             {"POST",   "/v1/account/name",              "NameRequest",           "NameDto"},

  confirm_deletion {"POST",   "/v1/account/confirmation",      "DeletionConfirmationRequest", "DeletionConfirmationDto"},
  delete_account   {"DELETE", "/v1/account",                   "DeleteAccountRequest",  "DeletionDto"},

  profile          {"GET",    "/v1/profile",                   "",                      "ProfileDto",         owned},
  cosmetics        {"GET",    "/v1/profile",                   "",                      "",                   owned},
  avatar           {"POST",   "/v1/profile/avatar",            "AvatarRequest",         "ProfileDto"},
  loadout          {"POST",   "/v1/profile/loadout",           "LoadoutDto",            "ProfileDto"},
  heroes           {"GET",    "/v1/heroes",                    "",                      "HeroCatalogDto"},
  hero_choice      {"POST",   "/v1/profile/hero",              "HeroChoiceRequest",     "ProfileDto"},
  hero_unlock      {"POST",   "/v1/heroes/unlock",             "HeroChoiceRequest",     "ProfileDto",         pays},

  // Nameplate tags, and cosmetics of the catalogue, which are worn by the same path.
  equip            {"POST",   "/v1/profile/cosmetics/equip",   "CosmeticEquipRequest",  "ProfileDto"},
  unlock           {"POST",   "/v1/profile/cosmetics/unlock",  "CosmeticUnlockRequest", "ProfileDto",         pays},
  cosmetic_equip   {"POST",   "/v1/profile/cosmetics/equip",   "",                      ""},
  cosmetic_upgrade {"POST",   "/v1/profile/cosmetics/upgrade", "",                      "",                   pays},

  store            {"GET",    "/v1/store",                     "",                      "StoreDto",           owned},
  buy              {"POST",   "/v1/store/buy",                 "BuyRequest",            "ProfileDto",         pays},
  gold_checkout    {"POST",   "/v1/store/whop/checkout",       "CheckoutRequest",       "CheckoutDto"},
  card_checkout    {"POST",   "/v1/store/whop/checkout",       "",                      ""},
  zinq_options     {"GET",    "/v1/store/zinq",                "",                      ""},
  zinq_checkout    {"POST",   "/v1/store/zinq/checkout",       "",                      ""},
  zinq_order       {"GET",    "/v1/store/zinq/orders/*",       "",                      ""},
  crypto_options   {"GET",    "/v1/store/crypto",              "",                      ""},
  crypto_checkout  {"POST",   "/v1/store/crypto/checkout",     "",                      ""},
  crypto_order     {"GET",    "/v1/store/crypto/orders/*",     "",                      ""},

  create_room      {"POST",   "/v1/rooms",                     "CreateRoomRequest",     "RoomDto"},
  join_room        {"POST",   "/v1/rooms/join",                "JoinRoomRequest",       "RoomDto"},
  room             {"GET",    "/v1/rooms/*",                   "",                      "RoomDto"},
  ready            {"POST",   "/v1/rooms/*/ready",             "ReadyRequest",          "RoomDto",            plays},
  room_settings    {"POST",   "/v1/rooms/*/settings",          "RoomSettingsRequest",   "RoomDto"},
  leave            {"POST",   "/v1/rooms/*/leave",             "LeaveRequest",          "RoomDto"},
  start            {"POST",   "/v1/rooms/*/start",             "StartRequest",          "AllocationDto",      plays},
  room_allocation  {"GET",    "/v1/rooms/*/allocation",        "",                      "AllocationDto"},

  queue            {"POST",   "/v1/queue",                     "QueueRequest",          "AllocationDto",      plays},
  allocation       {"GET",    "/v1/allocations/*",             "",                      "AllocationDto"},
  cancel_queue     {"DELETE", "/v1/queue/*",                   "",                      "AcknowledgementDto"},
  admission        {"POST",   "/v1/matches/*/admission",       "",                      "AdmissionDto",       plays},
  result           {"GET",    "/v1/matches/*/result",          "",                      ""},

  feedback         {"POST",   "/v1/feedback",                  "FeedbackRequest",       "FeedbackReceiptDto"},
  my_feedback      {"GET",    "/v1/feedback/mine",             "",                      "FeedbackListDto"},
  report           {"POST",   "/v1/reports",                   "ReportRequest",         "ReportDto"},
  block            {"POST",   "/v1/blocks",                    "BlockRequest",          "AcknowledgementDto"},

  reserve_reward   {"POST",   "/v1/reward-intents",            "RewardIntentRequest",   "RewardIntentDto"},
  reward           {"GET",    "/v1/reward-intents/*",          "",                      "RewardIntentDto"},
  measurement      {"GET",    "/v1/measurement/context",       "",                      "MeasurementContextDto"},
  experiment       {"GET",    "/v1/experiments/*/assignment",  "",                      "AssignmentDto"},
  events           {"POST",   "/v1/events",                    "EventBatch",            "EventAcceptedDto"},

  heartbeat        {"POST",   "/v1/presence/heartbeat",        "",                      ""},
  leave_presence   {"POST",   "/v1/presence/leave",            "",                      ""},
  public_stats     {"GET",    "/v1/public/stats",              "",                      ""};
// clang-format on

}  // namespace calls
}  // namespace zrv
