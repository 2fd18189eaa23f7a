#include "client/people/name_labels.h"

#include <gtest/gtest.h>

#include "base/resources.h"
#include "engine/text/text_catalog.h"
#include "sim/match/match.h"

namespace zrv {
namespace {

struct Row {
  const char *name, *label;
  Team team;
  bool bot, own;
  Mode mode = Mode::turf;
};

TEST(NameLabels, TellNameSideAndWhoIsABot) {
  constexpr std::array ROWS{Row{"Ace", "Ace · BLUE", Team::blue, false, false},
                            Row{"Nico", "Nico · RED BOT", Team::red, true, false},
                            Row{"Dre", "Dre · RED · You", Team::red, false, true},
                            Row{"Nico", "Nico · BOT", Team::red, true, false, Mode::ffa},
                            Row{"Dre", "Dre · You", Team::red, false, true, Mode::ffa},
                            Row{"{team}{you}", "{team}{you} · RED", Team::red, false, false}};
  const Resources files = shipped_resources();
  const Content content(files);
  ZrvMatch match(content, {});
  ZrvActor& actor = *match.spawn_human("fighter", Team::red);
  for (const Row& row : ROWS) {
    actor.display_name = row.name;
    actor.team = row.team;
    actor.is_bot = row.bot;
    EXPECT_EQ(actor_public_label(ZrvTextCatalog(), row.mode, actor, row.own), row.label);
  }
}

}  // namespace
}  // namespace zrv
