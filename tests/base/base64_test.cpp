/*
 * Runs a table of byte strings and texts through both directions, zero and non-ASCII bytes
 * included, and then checks that near misses are refused.
 */
#include "base/base64.h"

#include <gtest/gtest.h>

namespace zrv {
namespace {

TEST(Base64, GoesBothWays) {
  const struct {
    std::string bytes;
    const char* text;
  } cases[] = {{"", ""},        {"f", "Zg=="},          {"fo", "Zm8="},
               {"foo", "Zm9v"}, {"foobar", "Zm9vYmFy"}, {std::string("\xff\xfe\0", 3), "//4A"}};
  for (const auto& c : cases) {
    EXPECT_EQ(to_base64(c.bytes), c.text);
    EXPECT_EQ(from_base64(c.text), c.bytes);
  }
  // Zh== fails because its unused low bits are 0001, not zero; f keeps the one spelling Zg==.
  for (const char* text : {"Zg", "Zg=", "Zh==", "Z===", "Zg==Zg==", "Zm9v\n", "Zm 9"})
    EXPECT_FALSE(from_base64(text)) << text;
}

}  // namespace
}  // namespace zrv
