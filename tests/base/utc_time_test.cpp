#include "base/utc_time.h"

#include <gtest/gtest.h>

namespace zrv {
namespace {

TEST(UtcTime, ReadsSecondsSince1970) {
  EXPECT_EQ(parse_utc("1970-01-01T00:00:00Z"), 0);
  EXPECT_EQ(parse_utc("2024-02-29T23:59:59.9999999+00:00"), 1709251199);
  EXPECT_EQ(parse_utc("0001-01-01T00:00:00Z"), -62135596800);
}

TEST(UtcTime, RefusesOtherFormsAndDaysThatDoNotExist) {
  for (const char* bad :
       {"2023-02-29T00:00:00Z", "1900-02-29T00:00:00Z", "2024-04-31T00:00:00Z", "2024-13-01T00:00:00Z",
        "2024-00-01T00:00:00Z", "0000-01-01T00:00:00Z", "2024-01-01T24:00:00Z", "2024-01-01T00:60:00Z",
        "2024-01-01T00:00:60Z", "2024-01-01T00:00:00", "2024-01-01T00:00:00+01:00", "2024-01-01T00:00:00.Z",
        "2024-01-01T00:00:00.12345678Z", "2024-01-01 00:00:00Z", "2024-01-01T00:00:00Z ",
        "2024-1-01T00:00:00Z", ""}) {
    EXPECT_EQ(parse_utc(bad), std::nullopt) << bad;
  }
}

}  // namespace
}  // namespace zrv
