// Calls that are under way and concern the player.
#pragma once

#include <string>
#include <vector>

#include "engine/color.h"

namespace zrv {

class ZrvActor;
class ZrvMatch;

struct CallStatusRow {
  std::string text;
  Color color;
  float fraction = 0.0f;  // of its time that is left
  bool hostile = false;

  bool operator==(const CallStatusRow&) const = default;
};

// Hostile ones first.
std::vector<CallStatusRow> call_status_rows(const ZrvMatch& match, const ZrvActor& fighter);

}  // namespace zrv
