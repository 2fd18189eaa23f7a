// The player with all that is his, wired together. Made once by whoever runs the program; everybody else is
// handed the parts that he needs.
#pragma once

#include <functional>
#include <memory>

#include "base/main_loop.h"
#include "client/player/account.h"
#include "client/player/mock_cosmetics.h"
#include "client/player/player.h"
#include "client/player/store.h"
#include "client/player/wardrobe.h"
#include "net/api_client.h"
#include "net/session_store.h"
#include "sim/content.h"

namespace zrv {

// What they need of the program around them. All outlive them.
struct PlayerServices {
  MainLoop& loop;
  const ZrvContracts& contracts;
  const Content& content;
  Files& files;             // the player's, for cosmetics that only this device knows
  SessionStorage* storage;  // null: nobody can sign in, "secure_storage_unavailable"
  Features features;
  Store::Browser open_browser;
  std::function<ClientConfig()> read_config;  // which backend there is
  AuthorityCheck usable_authority;
};

struct Possessions {
  // Who also plays with others is a Player of another kind.
  using MakePlayer = std::function<std::unique_ptr<Player>(const Player::Parts&)>;
  static std::unique_ptr<Player> make_player(const Player::Parts& parts) {
    return std::make_unique<Player>(parts);
  }

  explicit Possessions(const PlayerServices& services, const MakePlayer& make = make_player)
      : api(services.loop, services.contracts, services.features),
        session_store(services.storage, services.contracts, services.loop.clock()),
        player(make({.loop = services.loop,
                     .contracts = services.contracts,
                     .api = api,
                     .sessions = session_store,
                     .features = services.features,
                     .read_config = services.read_config,
                     .usable_authority = services.usable_authority})),
        account(*player),
        wardrobe(*player, services.content.cosmetics, services.files),
        store(*player, wardrobe, services.content.cosmetics, services.open_browser),
        mock_cosmetics(*player, services.content.cosmetics, services.files, services.features.debug) {}
  virtual ~Possessions() = default;

  ZrvApiClient api;
  ZrvSessionStore session_store;
  const std::unique_ptr<Player> player;
  Account account;
  Wardrobe wardrobe;
  Store store;
  MockCosmetics mock_cosmetics;
};

}  // namespace zrv
