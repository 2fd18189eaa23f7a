// A player who also plays with others, and all that is his.
#pragma once

#include <memory>

#include "client/player/possessions.h"
#include "client/road/app_coordinator.h"

namespace zrv {

struct Online : Possessions {
  explicit Online(const PlayerServices& services)
      : Possessions(services,
                    [&services](const Player::Parts& parts) {
                      return std::make_unique<ZrvAppCoordinator>(parts, services.content);
                    }),
        flow(static_cast<ZrvAppCoordinator&>(*player)) {}

  ZrvAppCoordinator& flow;
};

}  // namespace zrv
