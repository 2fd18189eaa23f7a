#include "base/text.h"

#include <gtest/gtest.h>

namespace zrv {
namespace {

TEST(Text, LosesSpacesAtBothEndsOnly) {
  EXPECT_EQ(trimmed("\r\n\t\v\f Ace of  Bees \n"), "Ace of  Bees");
  EXPECT_EQ(trimmed("Ace"), "Ace");
  EXPECT_EQ(trimmed(" \t "), "");
  EXPECT_EQ(trimmed(""), "");
}

TEST(Text, ChangesTheCaseOfAsciiLettersOnly) {
  EXPECT_EQ(lower_case("@AZ[ \xc3\x84 az9"), "@az[ \xc3\x84 az9");
  EXPECT_EQ(upper_case("`az{ \xc3\xa4 AZ9"), "`AZ{ \xc3\xa4 AZ9");
}

}  // namespace
}  // namespace zrv
