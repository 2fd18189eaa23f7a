// Cosmetics of the catalogue: the backend's when it has told them, else those of this device.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/signal.h"
#include "base/task.h"
#include "client/player/request_gate.h"
#include "client/player/store_records.h"
#include "sim/rules/cosmetics.h"

namespace zrv {

class Files;
class Player;

class Wardrobe {
 public:
  // `files` are the player's.
  Wardrobe(Player& player, const ZrvCosmetics& catalogue, Files& files);
  Wardrobe(const Wardrobe&) = delete;
  Wardrobe& operator=(const Wardrobe&) = delete;

  const CosmeticsState& cosmetics_view();
  bool cosmetics_online() const { return online_; }
  // Asks the backend and answers the view, which stays as it is when that fails.
  Task<CosmeticsState> load_cosmetics();
  // Tells the backend what was put on without it. Where it refuses, its own word counts.
  Task<> send_unsent();

  // An empty id takes the slot off.
  Task<Outcome> equip_cosmetic(std::string slot, std::string cosmetic_id, std::string finish = "");
  // Leads to the next tier, for gold or cash. As with Store::buy, an unanswered one is asked about first.
  Task<Outcome> upgrade_cosmetic(std::string cosmetic_id, Currency currency = Currency::gold);
  std::vector<std::string> unanswered() const;  // skins that may have been upgraded
  int skin_tier(std::string_view cosmetic_id);
  Prices upgrade_prices(std::string_view cosmetic_id, int tier) const;

 private:
  void hear(const Json& profile);
  void keep(CosmeticsState state, bool online);
  void equip_on_device(const std::string& slot, const std::string& id, const std::string& finish);

  Player& player_;
  const ZrvCosmetics& catalogue_;
  Files& files_;
  CosmeticsState state_;
  bool online_ = false;
  Connection player_change_;
};

}  // namespace zrv
