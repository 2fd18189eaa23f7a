#include "client/narrator/announcements.h"

#include <gtest/gtest.h>

namespace zrv {
namespace {

TEST(Announcements, CaptionsLeaveOutStageDirections) {
  const struct {
    const char *line, *caption;
  } cases[] = {{"[shouts] Get off  the street! [laughs]", "Get off the street!"},
               {"Move [pause] over.", "Move over."},
               {"Rent [is due.", "Rent [is due."},
               {"[whistles]", ""}};
  for (const auto& c : cases) EXPECT_EQ(strip_tags(c.line), c.caption);
}

TEST(Announcements, CleanCaptionsKeepOneLetterOfASwearWord) {
  const struct {
    const char *caption, *clean;
  } cases[] = {
      {"Get your ass off the street!", "Get your a** off the street!"},
      {"Damn! Who the HELL was that?", "D***! Who the H*** was that?"},
      {"No bullshittin' here, motherfuckers.", "No b*********** here, m************."},
      {"Hello. Pass the assist to the shell damnation.", "Hello. Pass the assist to the shell damnation."}};
  for (const auto& c : cases) EXPECT_EQ(mask(c.caption), c.clean);
}

}  // namespace
}  // namespace zrv
