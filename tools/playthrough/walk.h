// The whole way of a player: from Home through the set-up into a match, to its results, into the next one and
// back Home.
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "tools/playthrough/beginner.h"

namespace zrv {

class Walk {
 public:
  // Told of each step, for pictures.
  using Seen = std::function<void(const std::string& step)>;
  // The game outlives the walk, and stands at its first screen or at Home.
  Walk(PlayedGame& game, InHand device, Seen seen = {});

  // Plays; true when he came back Home. After `most_seconds` the match is nearly over.
  bool play(Mode mode, double most_seconds = 1e9);

  const std::string& trouble() const { return trouble_; }  // where he got stuck
  bool learned() const { return learned_; }                // all that the tutorial teaches

 private:
  bool press(const std::string& button, const std::string& then);
  bool arrived(const std::string& title);
  bool play_match(Mode mode, double most_seconds);

  PlayedGame& game_;
  const std::unique_ptr<Hands> hands_;
  const Seen seen_;
  std::string trouble_;
  bool learned_ = false;
};

}  // namespace zrv
