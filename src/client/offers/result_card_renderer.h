// The picture of a match that players send their friends: upright, for a phone.
#pragma once

#include <string>

#include "base/result.h"
#include "base/task.h"
#include "client/offers/result_projection.h"
#include "engine/color.h"

namespace zrv {

class Fonts;
class MainLoop;
class ZrvTextCatalog;

// What it says.
struct ResultCard {
  std::string nameplate_text;  // empty: none
  std::string outcome;         // "WIN", "LOSS" or "DRAW"
  Color outcome_color;
  int red_score = 0;
  int blue_score = 0;
  std::string count_summary;
  std::string rewards_label;
  std::string xp_text;
  std::string credits_text;
};

class ZrvResultCardRenderer {
 public:
  static constexpr int WIDTH = 1080;
  static constexpr int HEIGHT = 1920;

  // All of it outlives this.
  ZrvResultCardRenderer(MainLoop& loop, const Fonts& fonts, const ZrvTextCatalog& texts)
      : loop_(loop), fonts_(fonts), texts_(texts) {}

  // The codes name the value that can't be.
  Result<ResultCard> card_model(const ResultProjection& input) const;
  // A PNG file. A little in each frame, so that none is late.
  Task<Result<std::string>> render(ResultProjection input) const;

 private:
  MainLoop& loop_;
  const Fonts& fonts_;
  const ZrvTextCatalog& texts_;
};

}  // namespace zrv
