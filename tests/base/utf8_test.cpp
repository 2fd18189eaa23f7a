#include "base/utf8.h"

#include <gtest/gtest.h>

namespace zrv {
namespace {

TEST(Utf8, EveryCharacterReadsBack) {
  for (char32_t character = 0; character < 0x110000; ++character) {
    if (character == 0xd800) character = 0xe000;
    std::string text;
    append_character(text, character);
    ASSERT_EQ(utf16_length(text), character > 0xffff ? 2u : 1u);
    ASSERT_EQ(count_characters(text), 1u);
    std::string_view rest = text;
    ASSERT_EQ(take_character(rest), character);
    ASSERT_TRUE(rest.empty());
  }
}

TEST(Utf8, BrokenBytesAreNoCharacter) {
  for (std::string_view bad : {"", "\x80", "\xc3", "\xc3(", "\xc0\xaf", "\xe0\x80\xaf", "\xed\xa0\x80",
                               "\xf0\x80\x80\xaf", "\xf4\x90\x80\x80", "\xf8\x88\x80\x80\x80", "\xff"}) {
    EXPECT_EQ(take_character(bad), std::nullopt);
  }
}

}  // namespace
}  // namespace zrv
