#include "client/player/account.h"

#include <algorithm>

#include "base/text.h"
#include "client/player/calls.h"
#include "client/player/fields.h"
#include "client/player/player.h"
#include "net/api_client.h"
#include "sim/rules/avatar.h"

namespace zrv {

namespace {

std::string normalize_email(std::string_view email) {
  return lower_case(std::string(trimmed(email)));
}

bool holds(const std::vector<std::string>& list, const std::string& value) {
  return std::ranges::find(list, value) != list.end();
}

}  // namespace

Task<Outcome> Account::email_start(std::string email) {
  Json body{{"email", normalize_email(email)}};
  const ApiResponse response = co_await player_.request(calls::email_start, std::move(body));
  co_return outcome_of(response);
}

Task<Outcome> Account::email_verify(std::string email, std::string code) {
  // With a token that the backend no longer takes, the guest's progress would stay behind.
  const bool recognised = co_await player_.settle_session();
  if (!recognised) co_return Outcome{.code = "unavailable"};
  Json body{{"email", normalize_email(email)}, {"code", trimmed(code)}};
  if (!player_.api.refresh_token().empty()) body["guest_refresh_token"] = player_.api.refresh_token();
  const ApiResponse response = co_await player_.request(calls::email_verify, std::move(body));
  if (response.ok) co_await player_.sign_in(response.body);
  co_return outcome_of(response);
}

Task<Outcome> Account::claim_name(std::string name) {
  Json body{{"name", trimmed(name)}};
  const ApiResponse response = co_await player_.request(calls::name, std::move(body));
  if (response.ok && player_.profile) {
    Profile named = *player_.profile;
    named.name = text_of(response.body, "name");
    player_.take_profile(std::move(named));
  }
  co_return outcome_of(response);
}

Task<Outcome> Account::save_avatar(Avatar look) {
  return player_.change_profile(calls::avatar, {{"avatar", ZrvRules::avatar_record(look)}});
}

Task<Outcome> Account::save_loadout(GameLoadout loadout) {
  Json body = ZrvLoadout::to_api(ZrvLoadout::record(loadout));
  for (auto& [slot, item] : body.items()) {
    if (item == "") item = nullptr;  // the contracts know no empty text
  }
  return player_.change_profile(calls::loadout, std::move(body));
}

Task<bool> Account::cosmetic(std::string id, bool equip) {
  const auto shows = [id, equip](const Profile& profile) {
    return holds(profile.unlocks, id) && (!equip || profile.equipped_cosmetic_id == id);
  };
  Json body{{"cosmetic_id", id}};
  const Outcome outcome =
      co_await player_.change_profile(equip ? calls::equip : calls::unlock, std::move(body), shows);
  co_return outcome.ok;
}

std::string Account::pending_cosmetic(bool equip) const {
  return text_of(player_.pending_operation(equip ? calls::equip : calls::unlock), "cosmetic_id");
}

Task<OutcomeWith<std::vector<HeroOffer>>> Account::load_heroes() {
  const ApiResponse response = co_await player_.read(calls::heroes);
  co_return OutcomeWith<std::vector<HeroOffer>>{outcome_of(response), read_hero_offers(response.body)};
}

Task<Outcome> Account::choose_hero(std::string id) {
  return player_.change_profile(calls::hero_choice, {{"hero_id", id}}, [id](const Profile& profile) {
    return profile.heroes.selected == id && holds(profile.heroes.owned, id);
  });
}

Task<Outcome> Account::unlock_hero(std::string id) {
  const std::string pending = pending_hero();
  if (!player_.busy && !pending.empty() && pending != id) co_return Outcome{.code = "reward_pending"};
  const auto shows = [id](const Profile& profile) {
    return profile.heroes.selected == id && holds(profile.heroes.owned, id) &&
           holds(profile.heroes.earned, id);
  };
  Json body{{"hero_id", id}};
  const Outcome outcome = co_await player_.change_profile(calls::hero_unlock, std::move(body), shows);
  co_return outcome;
}

// The unlock of a hero whom the profile shows has been answered after all.
std::string Account::pending_hero() const {
  const std::string id = text_of(player_.pending_operation(calls::hero_unlock), "hero_id");
  const bool seen = player_.profile && holds(player_.profile->heroes.earned, id);
  return seen ? "" : id;
}

}  // namespace zrv
