// Somebody at his practice match, with the whole game around it.
#pragma once

#include <gtest/gtest.h>

#include "sim/match/match.h"
#include "tests/base/temporary_folder.h"
#include "tools/playthrough/played_game.h"

namespace zrv {

class Play : public testing::Test {
 protected:
  explicit Play(const Features& features = {}) : game(folder.path(), Window::Kind::headless, features) {
    game.start_alone();
    own().place({-25.0, 0.0, 0.0}, {}, true);  // the length of the street lies before him
    game.app.input().set_view(-PI / 2.0, 0.0);
    game.run(0.1);
  }

  ZrvActor& own() { return *game.match().get_actor(game.fighter().actor_id); }
  // Metres that he gets ahead of where he looked first.
  double ahead(double seconds) {
    const Vec3 from = own().position();
    const Vec3 way = forward(own().yaw);
    game.run(seconds);
    return glm::dot(own().position() - from, way);
  }

  TemporaryFolder folder;
  PlayedGame game;
};

struct PlayOnAPhone : Play {
  PlayOnAPhone() : Play(Features{.mobile = true}) {}
};

}  // namespace zrv
