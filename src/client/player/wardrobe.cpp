#include "client/player/wardrobe.h"

#include <algorithm>

#include "client/player/calls.h"
#include "client/player/fields.h"
#include "client/player/player.h"
#include "net/api_client.h"

namespace zrv {

namespace {

constexpr std::string_view SKIN_SLOT = "weapon_skin.";

bool owns(const CosmeticsState& state, std::string_view id) {
  return std::ranges::find(state.owned, id) != state.owned.end();
}

// The item or the finish there; empty: none.
std::string in_slot(const EquippedCosmetics& slots, std::string_view slot) {
  const auto found = slots.find(slot);
  return found == slots.end() ? "" : found->second;
}

void put_on(CosmeticsState& state, const std::string& slot, const std::string& id,
            const std::string& finish) {
  state.equipped.erase(slot);
  state.finishes.erase(slot);
  if (!id.empty()) state.equipped[slot] = id;
  if (!finish.empty()) state.finishes[slot] = finish;
}

// The profile with what is left in the purses, where the answer to a payment tells it.
Profile after_payment(Profile profile, const Json& answer) {
  const auto left = [&](const char* purse, std::int64_t before) {
    return read_whole(field(answer, purse), 0, INT64_MAX).value_or(before);
  };
  profile.gold = left("gold", profile.gold);
  profile.cash = left("cash", profile.cash);
  return profile;
}

}  // namespace

Wardrobe::Wardrobe(Player& player, const ZrvCosmetics& catalogue, Files& files)
    : player_(player),
      catalogue_(catalogue),
      files_(files),
      player_change_(player.player_changed.connect([this] { online_ = false; })) {}

const CosmeticsState& Wardrobe::cosmetics_view() {
  if (!online_) state_ = catalogue_.load_local(files_);
  return state_;
}

// What the player put on without the backend stays on until that has heard of it, if it is still his.
void Wardrobe::hear(const Json& profile) {
  CosmeticsState told = catalogue_.from_profile(profile);
  told.player_id = player_.session_player_id();
  const CosmeticsState& here = cosmetics_view();
  // Files of earlier versions don't tell whose they are.
  const bool same_player = here.player_id.empty() || here.player_id == told.player_id;
  for (const std::string& slot : here.unsent) {
    const std::string id = in_slot(here.equipped, slot), finish = in_slot(here.finishes, slot);
    const bool known = in_slot(told.equipped, slot) == id && in_slot(told.finishes, slot) == finish;
    if (!same_player || known || (!id.empty() && !owns(told, id))) continue;
    put_on(told, slot, id, finish);
    told.unsent.insert(slot);
  }
  keep(std::move(told), true);
}

void Wardrobe::keep(CosmeticsState state, bool online) {
  state_ = std::move(state);
  online_ = online;
  ZrvCosmetics::save_local(files_, state_);
  player_.changed.emit();
}

Task<CosmeticsState> Wardrobe::load_cosmetics() {
  if (!player_.session) co_return cosmetics_view();
  const ApiResponse response = co_await player_.read(calls::cosmetics);
  if (response.ok && field(response.body, "cosmetics").is_object()) hear(response.body);
  co_return cosmetics_view();
}

Task<> Wardrobe::send_unsent() {
  co_await load_cosmetics();
  while (online_ && !state_.unsent.empty()) {
    const std::string slot = *state_.unsent.begin();
    Task<Outcome> sending =
        equip_cosmetic(slot, in_slot(state_.equipped, slot), in_slot(state_.finishes, slot));
    const Outcome sent = co_await std::move(sending);
    if (sent.unclear || sent.code == "busy") co_return;
    if (sent.ok) continue;
    state_.unsent.erase(slot);
    co_await load_cosmetics();
  }
}

int Wardrobe::skin_tier(std::string_view cosmetic_id) {
  const CosmeticsState& view = cosmetics_view();
  const auto tier = view.tiers.find(cosmetic_id);
  return tier == view.tiers.end() ? 1 : std::clamp(tier->second, 1, ZrvCosmetics::MAX_TIER);
}

Prices Wardrobe::upgrade_prices(std::string_view cosmetic_id, int tier) const {
  const CatalogItem* item = catalogue_.item(cosmetic_id);
  return item ? read_prices(field(field(*item->source, "upgrades"), std::to_string(tier))) : Prices();
}

Task<Outcome> Wardrobe::equip_cosmetic(std::string slot, std::string cosmetic_id, std::string finish) {
  const bool takes_off = cosmetic_id.empty();
  if (!ZrvCosmetics::valid_slot(slot) || (!takes_off && !catalogue_.fits(slot, cosmetic_id)))
    co_return Outcome{.code = "invalid_request"};
  if (!takes_off && !owns(cosmetics_view(), cosmetic_id)) co_return Outcome{.code = "not_owned"};
  if (!finish.empty() && (takes_off || !slot.starts_with(SKIN_SLOT) ||
                          !catalogue_.valid_finish(cosmetic_id, finish, skin_tier(cosmetic_id)))) {
    co_return Outcome{.code = "finish_locked"};
  }
  if (!online_) {
    equip_on_device(slot, cosmetic_id, finish);
    co_return Outcome{.ok = true};
  }
  Json body{{"slot", slot}, {"item_id", takes_off ? Json() : Json(cosmetic_id)}};
  if (!finish.empty()) body["finish"] = finish;
  const ApiResponse response = co_await player_.request(calls::cosmetic_equip, std::move(body));
  if (!response.ok) co_return outcome_of(response);
  state_.unsent.erase(slot);
  if (field(response.body, "cosmetics").is_object() && field(response.body, "equipped").is_object()) {
    hear(response.body);
    co_return outcome_of(response);
  }
  // The answer tells nothing, so the outcome is read from what he wears now.
  const CosmeticsState state = co_await load_cosmetics();
  if (in_slot(state.equipped, slot) != cosmetic_id)
    co_return Outcome{.code = "invalid_response", .unclear = true};
  co_return outcome_of(response);
}

void Wardrobe::equip_on_device(const std::string& slot, const std::string& id, const std::string& finish) {
  CosmeticsState state = cosmetics_view();
  put_on(state, slot, id, finish);
  state.unsent.insert(slot);
  keep(std::move(state), false);
}

Task<Outcome> Wardrobe::upgrade_cosmetic(std::string cosmetic_id, Currency currency) {
  const CatalogItem* item = catalogue_.item(cosmetic_id);
  if (!item || item->kind != "weapon_skin") co_return Outcome{.code = "invalid_request"};
  if (!owns(cosmetics_view(), cosmetic_id)) co_return Outcome{.code = "not_owned"};
  Json body{{"item_id", cosmetic_id}, {"currency", text(currency)}};
  const bool of_earlier = player_.resume_payment(calls::cosmetic_upgrade, body);
  const int tier = skin_tier(cosmetic_id) + 1;
  if (!of_earlier && tier > ZrvCosmetics::MAX_TIER) co_return Outcome{.code = "max_tier"};
  if (!of_earlier && !upgrade_prices(cosmetic_id, tier)[currency])
    co_return Outcome{.code = "invalid_request"};
  const auto shows = [purse = text_of(body, "currency")](const Json& answer) {
    return field(answer, purse).is_number();
  };
  Task<ApiResponse> upgrading = player_.request(calls::cosmetic_upgrade, std::move(body), "", shows);
  const ApiResponse response = co_await std::move(upgrading);
  Outcome upgraded = outcome_of(response);
  upgraded.of_earlier = of_earlier;
  if (!response.ok) co_return upgraded;
  if (of_earlier) {
    co_await player_.refresh_profile();
  } else {
    if (player_.profile) player_.take_profile(after_payment(*player_.profile, response.body));
    // Even if the state can't be read now: nobody pays for the next tier believing that it is this one.
    CosmeticsState state = cosmetics_view();
    state.tiers[cosmetic_id] = tier;
    keep(std::move(state), online_);
  }
  co_await load_cosmetics();
  co_return upgraded;
}

std::vector<std::string> Wardrobe::unanswered() const {
  return player_.unanswered(calls::cosmetic_upgrade);
}

}  // namespace zrv
