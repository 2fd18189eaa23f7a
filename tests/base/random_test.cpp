/*
 * Checks the seeded generator for an exact sequence, an even spread and correct bounds, and the
 * UUID functions for form and difference. Random depends on its seed alone, so its results can be
 * written down here; make_uuid takes no seed, so its results are checked by their pattern.
 */
#include "base/random.h"

#include <gtest/gtest.h>

#include <array>
#include <cstdint>
#include <set>

namespace zrv {
namespace {

// Recorded matches replay only while the sequence stays as it is.
TEST(Random, SequenceIsTheSameEverywhere) {
  Random random(42);
  // The three draws share one state, so their order and the amount each uses up are part of what
  // is fixed.
  EXPECT_EQ(random.bits(), 13679457532755275413u);
  EXPECT_EQ(random.whole(1, 6), 2);
  EXPECT_EQ(random.real(-1, 1), -0.4427977394897227);
}

TEST(Random, FirstDrawsOfNeighbouringSeedsSpreadEvenly) {
  std::array<int, 10> tenths{};
  for (std::uint64_t seed = 0; seed < 10000; ++seed) {
    const double value = Random(seed).real(2.0, 3.0);
    ASSERT_GE(value, 2.0);
    ASSERT_LT(value, 3.0);
    // The value is below 3.0, so the index ends at 9; 2.37, for example, counts in tenth 3.
    ++tenths[static_cast<std::size_t>((value - 2.0) * 10)];
  }
  for (const int count : tenths) EXPECT_NEAR(count, 1000, 150);
}

TEST(Random, WholeNumbersReachBothEnds) {
  Random random(1);
  std::set<std::int64_t> seen;
  for (int i = 0; i < 1000; ++i) seen.insert(random.whole(-2, 3));
  EXPECT_EQ(seen, (std::set<std::int64_t>{-2, -1, 0, 1, 2, 3}));
  EXPECT_EQ(random.whole(5, 5), 5);
  // This range has 2^64 values, a count that wraps to 0 in 64 bits. No result is expected; the
  // call must get through it.
  random.whole(INT64_MIN, INT64_MAX);
}

TEST(Uuid, MadeOnesAreVersionFourAndDiffer) {
  std::set<std::string> seen;
  for (int i = 0; i < 100; ++i) {
    const std::string id = make_uuid();
    EXPECT_TRUE(is_uuid(id)) << id;
    EXPECT_EQ(id[14], '4');
    // This digit holds the variant, whose two top bits are 10, which leaves 8, 9, a and b.
    EXPECT_NE(std::string("89ab").find(id[19]), std::string::npos) << id;
    seen.insert(id);
  }
  EXPECT_EQ(seen.size(), 100u);
}

TEST(Uuid, CheckLooksAtTheFormOnly) {
  // Upper case passes, and so does a version digit of 6, though made ones have 4. The all-zero
  // form below is refused.
  EXPECT_TRUE(is_uuid("ABCDEF01-2345-6789-abcd-ef0123456789"));
  for (const char* bad :
       {"00000000-0000-0000-0000-000000000000", "abcdef01-2345-6789-abcd-ef012345678",
        "abcdef01-2345-6789-abcd-ef01234567890", "abcdef0102345-6789-abcd-ef0123456789",
        "gbcdef01-2345-6789-abcd-ef0123456789", "abcdef01-2345-6789-abcd-ef012345678-", ""}) {
    EXPECT_FALSE(is_uuid(bad)) << bad;
  }
}

}  // namespace
}  // namespace zrv
