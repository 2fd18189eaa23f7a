// A store that needs no backend: cosmetics stay on this device, cost nothing, orders pay themselves, and
// nobody is asked. Tests turn it on, and whoever works on the store's screens may do so where he makes the
// player; the game never does.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "client/player/request_gate.h"

namespace zrv {

class Files;
class Player;
class ZrvCosmetics;
struct CosmeticsState;

class MockCosmetics : public StandIn {
 public:
  // `files` are the player's. Only a `debug` build gives things away.
  MockCosmetics(Player& player, const ZrvCosmetics& catalogue, Files& files, bool debug);
  MockCosmetics(const MockCosmetics&) = delete;
  MockCosmetics& operator=(const MockCosmetics&) = delete;

  // From now on, for as long as the player is there.
  void turn_on();

  int mock_crypto_polls = 0;
  std::map<std::string, std::vector<std::string>> mock_crypto_coins;  // by product

 private:
  std::optional<ApiResponse> answer(const BackendCall& call, const Json& body,
                                    const std::string& id) override;
  ApiResponse buy(const std::string& cosmetic_id);
  ApiResponse upgrade(const std::string& skin_id);
  ApiResponse keep(const CosmeticsState& state);
  Json coins() const;
  Json order(const std::string& cosmetic_id) const;

  Player& player_;
  const ZrvCosmetics& catalogue_;
  Files& files_;
  const bool debug_;
};

}  // namespace zrv
