// Everybody in a match and what he has done so far, the best first; in matches of two sides one side after
// the other. On narrow screens names stand above their numbers.
#pragma once

#include <array>
#include <string>
#include <vector>

#include "client/services.h"
#include "engine/ui/containers.h"
#include "sim/rules/constants.h"

namespace zrv {

class ZrvActor;
class ZrvMatch;

class MatchRoster : public VBox {
 public:
  // As the match stands now. `own` is null for somebody who only watches.
  MatchRoster(const Services& services, const ZrvMatch& match, const ZrvActor* own);
  std::string_view type_name() const override { return "MatchRoster"; }

  // What everybody has done since. All keep their places, so that nothing below moves.
  void count(const ZrvMatch& match);

 protected:
  void on_ready() override;

 private:
  struct Row {
    int actor_id;
    Team team;
    std::string name;
    std::array<int, 3> counts;
    bool own;
  };
  void build();
  void add_name(Control& box, const Row& row) const;

  std::vector<std::string> titles_;  // of the counts
  std::vector<Row> rows_;
  bool sides_;
  std::string heading_;
};

}  // namespace zrv
