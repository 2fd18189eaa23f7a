// Cosmetics of the catalogue: the backend's when it has told them, else those of this device.
#include <algorithm>

#include "client/online/app_coordinator.h"
#include "sim/content.h"

namespace zrv {

namespace {

// Holds which cosmetics the player owns, wears and has upgraded. cosmetics_online_ tells where the
// state comes from: true for the backend's answer, false for the files of this device. Reads go
// through cosmetics_view() and writes through set_cosmetics(), which saves to the files in both
// cases. Equipping and upgrading check the request here first, then change the device's state or
// ask the backend and take over its answer.
constexpr std::string_view SKIN_SLOT = "weapon_skin.";

bool owns(const CosmeticsState& state, std::string_view id) {
  return std::ranges::find(state.owned, id) != state.owned.end();
}

ApiResponse refuse(std::string code) {
  return {.code = std::move(code)};
}

}  // namespace

const CosmeticsState& ZrvAppCoordinator::cosmetics_view() {
  // Offline, the files are read again on each call and replace cosmetics_. Methods that change the
  // state therefore work on a copy.
  if (!cosmetics_online_) cosmetics_ = content_.cosmetics.load_local(files_);
  return cosmetics_;
}

void ZrvAppCoordinator::set_cosmetics(CosmeticsState state, bool online) {
  cosmetics_ = std::move(state);
  cosmetics_online_ = online;
  ZrvCosmetics::save_local(files_, cosmetics_);
}

Task<CosmeticsState> ZrvAppCoordinator::load_cosmetics() {
  if (session.is_null() || mock_cosmetics) co_return cosmetics_view();
  const std::string player = player_id();
  ApiRequest call{.path = "/v1/profile"};
  const ApiResponse response = co_await request("profile_cosmetics", std::move(call));
  // A failed call, or an answer for a player who has left, keeps the present state.
  if (response.ok && player == player_id() && field(response.body, "cosmetics").is_object()) {
    set_cosmetics(content_.cosmetics.from_profile(response.body), true);
  }
  co_return cosmetics_view();
}

int ZrvAppCoordinator::skin_tier(std::string_view cosmetic_id) {
  const CosmeticsState& view = cosmetics_view();
  const auto tier = view.tiers.find(cosmetic_id);
  // No entry means tier 1, and a stored 0 also counts as 1.
  return tier == view.tiers.end() ? 1 : std::clamp(tier->second, 1, ZrvCosmetics::MAX_TIER);
}

Json ZrvAppCoordinator::upgrade_prices(std::string_view cosmetic_id, int tier) const {
  const CatalogItem* item = content_.cosmetics.item(cosmetic_id);
  // The key is the tier to be reached: going from 2 to 3 looks up "3". An unknown item gives null.
  return item ? field(field(*item->source, "upgrades"), std::to_string(tier)) : Json();
}

Task<ApiResponse> ZrvAppCoordinator::equip_cosmetic(std::string slot, std::string cosmetic_id,
                                                    std::string finish) {
  // An empty id takes off what is in the slot. It needs no ownership, cannot carry a finish and is
  // sent as null.
  const bool takes_off = cosmetic_id.empty();
  if (!ZrvCosmetics::valid_slot(slot) || (!takes_off && !content_.cosmetics.fits(slot, cosmetic_id))) {
    co_return refuse("invalid_request");
  }
  if (!takes_off && !owns(cosmetics_view(), cosmetic_id)) co_return refuse("not_owned");
  if (!finish.empty() && (takes_off || !slot.starts_with(SKIN_SLOT) ||
                          !content_.cosmetics.valid_finish(cosmetic_id, finish, skin_tier(cosmetic_id)))) {
    co_return refuse("finish_locked");
  }
  if (!cosmetics_online_ || mock_cosmetics) {
    equip_on_device(slot, cosmetic_id, finish);
    co_return ApiResponse{.ok = true, .code = "ok"};
  }
  ApiRequest call{.path = "/v1/profile/cosmetics/equip",
                  .method = "POST",
                  .body = {{"slot", slot}, {"item_id", takes_off ? Json() : Json(cosmetic_id)}}};
  if (!finish.empty()) call.body["finish"] = finish;
  const std::string player = player_id();
  ApiResponse response = co_await request("cosmetic_equip", std::move(call));
  if (!response.ok || player != player_id()) co_return response;
  // An answer with both parts already holds the new state; otherwise it is read again.
  if (field(response.body, "cosmetics").is_object() && field(response.body, "equipped").is_object()) {
    set_cosmetics(content_.cosmetics.from_profile(response.body), true);
  } else {
    co_await load_cosmetics();
  }
  changed.emit();
  co_return response;
}

void ZrvAppCoordinator::equip_on_device(const std::string& slot, const std::string& id,
                                        const std::string& finish) {
  CosmeticsState state = cosmetics_view();
  // Both go first, because the finish belongs to the item that was there before.
  state.equipped.erase(slot);
  state.finishes.erase(slot);
  if (!id.empty()) state.equipped[slot] = id;
  if (!finish.empty()) state.finishes[slot] = finish;
  set_cosmetics(std::move(state), false);
  changed.emit();
}

Task<ApiResponse> ZrvAppCoordinator::upgrade_cosmetic(std::string cosmetic_id, std::string currency) {
  const CatalogItem* item = content_.cosmetics.item(cosmetic_id);
  if (!item || item->kind != "weapon_skin" || (currency != "gold" && currency != "cash")) {
    co_return refuse("invalid_request");
  }
  if (!owns(cosmetics_view(), cosmetic_id)) co_return refuse("not_owned");
  // skin_tier() gives at least 1, so the first upgrade aims at 2. The backend is sent only the
  // item and the currency; the tier serves the checks here and the mock.
  const int tier = skin_tier(cosmetic_id) + 1;
  if (tier > ZrvCosmetics::MAX_TIER) co_return refuse("max_tier");
  if (field(upgrade_prices(cosmetic_id, tier), currency).is_null()) co_return refuse("invalid_request");
  if (mock_cosmetics) co_return mock_upgrade(cosmetic_id, tier);

  const std::string player = player_id();
  ApiRequest call{.path = "/v1/profile/cosmetics/upgrade",
                  .method = "POST",
                  .body = {{"item_id", cosmetic_id}, {"currency", currency}}};
  ApiResponse response = co_await request("cosmetic_upgrade", std::move(call));
  if (!response.ok || player != player_id()) co_return response;
  if (profile) {
    Profile paid = *profile;
    const auto left = [&](const char* purse, std::int64_t before) {
      // A purse missing from the answer keeps its value: with gold 120 and no cash, gold becomes
      // 120 and cash stays.
      return read_whole(field(response.body, purse), 0, INT64_MAX).value_or(before);
    };
    paid.gold = left("gold", paid.gold);
    paid.cash = left("cash", paid.cash);
    take_profile(std::move(paid));
  }
  co_await load_cosmetics();
  changed.emit();
  co_return response;
}

}  // namespace zrv
