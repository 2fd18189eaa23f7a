// The player's account: mail address, name, look, loadout, nameplate tags and heroes. Answers change his
// profile.
#pragma once

#include <string>
#include <vector>

#include "base/task.h"
#include "client/player/account_records.h"
#include "client/player/request_gate.h"

namespace zrv {

class Player;
struct Avatar;

class Account {
 public:
  explicit Account(Player& player) : player_(player) {}

  Task<Outcome> email_start(std::string email);
  // A guest takes his progress along.
  Task<Outcome> email_verify(std::string email, std::string code);
  Task<Outcome> claim_name(std::string name);

  Task<Outcome> save_avatar(Avatar look);
  Task<Outcome> save_loadout(GameLoadout loadout);

  // Unlocks a nameplate tag, or puts it on.
  Task<bool> cosmetic(std::string id, bool equip);
  // The tag whose last such call has no clear answer, so that the player should repeat it; empty: none.
  std::string pending_cosmetic(bool equip) const;

  Task<OutcomeWith<std::vector<HeroOffer>>> load_heroes();
  Task<Outcome> choose_hero(std::string id);
  // One is settled before the next begins: "reward_pending".
  Task<Outcome> unlock_hero(std::string id);
  std::string pending_hero() const;

 private:
  Player& player_;
};

}  // namespace zrv
