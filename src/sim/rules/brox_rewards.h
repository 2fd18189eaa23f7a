// What kills, assists, captures and defeated firefighters are worth outside the match.
#pragma once

namespace zrv {

class Resources;

struct BroxRewards {
  // Clients accept this very value only, so another one in the file is refused and logged.
  static constexpr int FIREFIGHTER = 250;

  int kill = 0;
  int assist = 0;
  int capture = 0;
  int firefighter = FIREFIGHTER;

  static BroxRewards load(const Resources& resources);
};

// What one fighter has done for them.
struct BroxStats {
  int eligible_kills = 0;
  int assists = 0;
  int firefighters = 0;

  bool operator==(const BroxStats&) const = default;
};

}  // namespace zrv
