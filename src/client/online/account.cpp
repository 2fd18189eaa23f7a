// The player's account: mail address, name, look, loadout, nameplate tags and heroes.
#include <algorithm>

#include "base/random.h"
#include "base/text.h"
#include "client/online/app_coordinator.h"
#include "client/online/fields.h"
#include "sim/rules/avatar.h"

namespace zrv {

namespace {

// Both sign-in steps send the address through this, so a capital letter or a space typed in one of
// them makes no difference.
std::string normalize_email(std::string_view email) {
  return lower_case(std::string(trimmed(email)));
}

bool holds(const std::vector<std::string>& list, const std::string& value) {
  return std::ranges::find(list, value) != list.end();
}

}  // namespace

Task<ApiResponse> ZrvAppCoordinator::email_start(std::string email) {
  return request("email_start",
                 post("/v1/auth/email/start", {{"email", normalize_email(email)}}, "EmailStartRequest", ""));
}

// A guest takes his progress along.
Task<ApiResponse> ZrvAppCoordinator::email_verify(std::string email, std::string code) {
  // The code is trimmed as well, since a pasted one may carry spaces.
  Json body{{"email", normalize_email(email)}, {"code", trimmed(code)}};
  if (!api.refresh_token().empty()) body["guest_refresh_token"] = api.refresh_token();
  ApiRequest call = post("/v1/auth/email/verify", std::move(body), "EmailVerifyRequest", "SessionDto");
  ApiResponse response = co_await request("email_verify", std::move(call));
  if (response.ok) {
    // What runs for the last player must not go on for this one, nor be joined by him.
    if (field(response.body, "player_id") != player_id()) abandon_flows();
    // This comes after the comparison above, because player_id() reads the session that is
    // replaced here. It must also precede the save: for another player it runs forget_player,
    // which sets identity_persisted to false.
    adopt_session(response.body);
    identity_persisted = session_store.save_session(api.base_url(), session);
    // Whether the profile loads does not alter the answer: the caller gets the response of the
    // sign-in itself.
    co_await load_profile(false);
    changed.emit();
  }
  co_return response;
}

Task<ApiResponse> ZrvAppCoordinator::claim_name(std::string name) {
  // Another player may have signed in by the time the answer comes; his profile must not get this
  // name.
  const std::string player = player_id();
  ApiRequest call = post("/v1/account/name", {{"name", trimmed(name)}}, "NameRequest", "NameDto");
  ApiResponse response = co_await request("name", std::move(call));
  if (response.ok && player == player_id() && profile) {
    // The answer holds just the name, so the other fields are carried over from the known profile.
    Profile named = *profile;
    named.name = text_of(response.body, "name");
    take_profile(std::move(named));
  }
  co_return response;
}

// Serves the calls that are answered with a whole profile and need no further check, such as
// avatar and loadout. The response goes back to the caller even if the player has changed and the
// profile is not taken.
Task<ApiResponse> ZrvAppCoordinator::change_profile(std::string action, ApiRequest call) {
  const std::string player = player_id();
  ApiResponse response = co_await request(std::move(action), std::move(call));
  if (response.ok && player == player_id()) take_profile(read_profile(response.body));
  co_return response;
}

Task<ApiResponse> ZrvAppCoordinator::save_avatar(Avatar look) {
  return change_profile("avatar", post("/v1/profile/avatar", {{"avatar", ZrvRules::avatar_record(look)}},
                                       "AvatarRequest", "ProfileDto"));
}

Task<ApiResponse> ZrvAppCoordinator::save_loadout(GameLoadout loadout) {
  Json body = ZrvLoadout::to_api(ZrvLoadout::record(loadout));
  for (auto& [slot, item] : body.items()) {
    if (item == "") item = nullptr;  // the contracts know no empty text
  }
  return change_profile("loadout", post("/v1/profile/loadout", std::move(body), "LoadoutDto", "ProfileDto"));
}

// True means that the backend's new profile shows the tag as asked for, and that it was taken. A
// refusal, a change of player and an abandoned flow all give false.
Task<bool> ZrvAppCoordinator::cosmetic(std::string id, bool equip) {
  const std::string player = player_id();
  if (!is_uuid(player)) co_return false;
  const int generation = generation_;
  const std::string action = equip ? "equip" : "unlock";
  const Json body{{"cosmetic_id", id}};
  // Kept beyond the wait, because distrust needs it if the answer does not fit.
  const Operation operation = reserve_key(action, body);
  ApiRequest call = post("/v1/profile/cosmetics/" + action, body,
                         equip ? "CosmeticEquipRequest" : "CosmeticUnlockRequest", "ProfileDto");
  const ApiResponse response = co_await request(action, std::move(call));
  // The generation catches what the player id cannot: the same player may have suspended and come
  // back meanwhile.
  if (!response.ok || generation != generation_ || player != player_id()) co_return false;
  Profile next = read_profile(response.body);
  // Success alone is not believed. If "a" is to be equipped and the profile has it unlocked but
  // wears "b", the answer is distrusted and the old profile stays.
  if (next.player_id != player || !holds(next.unlocks, id) || (equip && next.equipped_cosmetic_id != id)) {
    distrust(action, operation);
    co_return false;
  }
  take_profile(std::move(next));
  co_return true;
}

// Nothing is kept here; the catalogue goes to the caller as it came.
Task<ApiResponse> ZrvAppCoordinator::load_heroes() {
  return request("heroes", {.path = "/v1/heroes", .response_record = "HeroCatalogDto"});
}

Task<ApiResponse> ZrvAppCoordinator::choose_hero(std::string id) {
  return change_hero("hero_choice", "/v1/profile/hero", std::move(id));
}

Task<ApiResponse> ZrvAppCoordinator::unlock_hero(std::string id) {
  return change_hero("hero_unlock", "/v1/heroes/unlock", std::move(id));
}

// Choosing and unlocking differ in path, action and the checks around the call; the body and its
// record are the same.
Task<ApiResponse> ZrvAppCoordinator::change_hero(std::string action, std::string path, std::string id) {
  const std::string player = player_id();
  if (!is_uuid(player)) co_return ApiResponse{.code = "unauthenticated"};
  // recover passes over "busy", and over the "cancelled" below, so neither leads to the Recovery
  // screen.
  if (suspended || busy) co_return ApiResponse{.code = "busy"};
  const Json body{{"hero_id", id}};
  const bool unlock = action == "hero_unlock";
  // One unlock is settled before the next begins.
  const Json pending = pending_operation(action);
  // With an unlock of "a" pending, "a" may be sent again, while "b" is turned away until that one
  // is settled.
  if (unlock && !pending.is_null() && pending != body) {
    co_return ApiResponse{.code = "reward_pending", .retryable = true};
  }
  const int generation = generation_;
  const Operation operation = reserve_key(action, body);
  ApiRequest call = post(std::move(path), body, "HeroChoiceRequest", "ProfileDto");
  ApiResponse response = co_await request(action, std::move(call));
  // This is tested before response.ok, so that a failure which arrives after the player has left
  // is reported as cancelled.
  if (generation != generation_ || player != player_id()) co_return ApiResponse{.code = "cancelled"};
  if (!response.ok) co_return response;
  Profile next = read_profile(response.body);
  const Profile::Heroes& heroes = next.heroes;
  // Either action must leave the hero selected and owned. Only an unlock must also show it as
  // earned, so a hero that is owned without being earned can still be chosen.
  if (next.player_id != player || heroes.selected != id || !holds(heroes.owned, id) ||
      (unlock && !holds(heroes.earned, id))) {
    co_return distrust(action, operation);
  }
  // Reached only by an answer that has passed all checks, so a doubtful one never replaces the
  // known profile.
  take_profile(std::move(next));
  co_return response;
}

}  // namespace zrv
