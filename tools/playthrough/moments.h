// A sheet of small pictures for each death and each kill of the player: who, from where and with what?
#pragma once

#include <deque>
#include <filesystem>
#include <string>
#include <vector>

#include "base/signal.h"
#include "engine/resources/image.h"
#include "sim/wire/events.h"
#include "tools/playthrough/played_game.h"

namespace zrv {

class Moments {
 public:
  // For the match that is being played.
  Moments(PlayedGame& game, std::filesystem::path folder);

  // Watches the match. Call it after each frame.
  void follow(double seconds);

 private:
  struct Sheet {
    std::string name;
    double age = 0.0;  // seconds
    std::vector<Image> pictures;
  };
  void hear(const KillEvent& kill);
  Image look();
  void keep(const Sheet& sheet) const;

  PlayedGame& game_;
  std::filesystem::path folder_;
  std::vector<Sheet> open_;
  std::deque<Image> before_;  // while somebody shoots at the player, or he at others
  double fight_ = 0.0;        // seconds that are left of it
  double next_look_ = 0.0;
  int health_ = 0;
  int count_ = 0;
  Connection heard_;
};

}  // namespace zrv
