/*
 * Compares parse_json with fixed verdicts and with the JSON library itself, then checks the way
 * back to text and the typed readers on top. Text that can't be parsed and values that don't fit
 * give an empty result. The record helpers answer a wrong shape with null or false instead, which
 * lets calls to them be nested without checks in between.
 */
#include "base/json.h"

#include <gtest/gtest.h>

namespace zrv {
namespace {

TEST(ParseJson, RefusesWhatIsNotOneBoundedValue) {
  // 32 arrays inside each other are the deepest nesting accepted by default; one more pair of
  // brackets is refused, and so is a long run of open ones.
  const std::string nested = std::string(32, '[') + std::string(32, ']');
  const struct {
    std::string text;
    bool accepted;
  } cases[] = {
      {"{\"a\":[1,2.5,null]}", true},
      {"  7 ", true},
      {"\"[[[[[[[[[[[[[[[[[[[[[[[[[[[[[[[[[[[[[[[[\\\"[\"", true},  // brackets in a text don't nest
      {nested, true},
      {"[" + nested + "]", false},
      {std::string(1000000, '['), false},
      {"", false},
      {"{\"a\":1", false},
      {"1 2", false},
      {"{a:1}", false},
      {"[1,]", false},
      {"1e999", false},
      {"NaN", false},
      {"\"\xff\"", false},
  };
  // Cutting the text to 60 bytes keeps a failure of the million-bracket case readable.
  for (const auto& c : cases) EXPECT_EQ(parse_json(c.text).has_value(), c.accepted) << c.text.substr(0, 60);
  // The second argument replaces the default depth limit. [[1]] has depth 2, as the number inside
  // adds no level.
  EXPECT_TRUE(parse_json("[[1]]", 2));
  EXPECT_FALSE(parse_json("[[1]]", 1));
}

// Our parser reads the usual by itself and leaves the rest to the library, so nobody may notice which did it.
TEST(ParseJson, ReadsWhatTheLibraryReads) {
  for (const char* text : {"0",
                           "-0",
                           "-0.0",
                           "7",
                           "-7",
                           "999999999999999",
                           "9999999999999999",
                           "18446744073709551615",
                           "18446744073709551616",
                           "-9223372036854775809",
                           "0.1",
                           "-0.30000000000000004",
                           "1.7976931348623157e308",
                           "123456789012.345",
                           "0.00000000000001",
                           "5e-324",
                           "1E2",
                           "1e+2",
                           "-6.123233995736766e-17",
                           "1e-999",
                           "1e999",
                           "1e5e",
                           "1e+",
                           "01",
                           "-",
                           "+1",
                           ".5",
                           "1.",
                           "1.e2",
                           "1e",
                           "1.2.3",
                           "--1",
                           "0x1",
                           "1 ",
                           "1x",
                           R"("plain")",
                           R"("a\n\u0041\ud83d\ude00")",
                           "\"\\\"\"",
                           "\"\\\\\"",
                           "\"\\\"",
                           "\"",
                           R"("\x")",
                           R"("\ud83d")",
                           "\"straße\"",
                           "\"\xed\xa0\x80\"",
                           "\"tab\t\"",
                           "\"\x7f\"",
                           R"({"a":1,"b":{"a":2},"a":{"c":3}})",
                           R"({"a" : [ ] , "b":{ }})",
                           R"({"a":1,})",
                           R"({"a"})",
                           R"({1:2})",
                           "[1 2]",
                           "[,]",
                           "]",
                           "{]",
                           "true",
                           "truee",
                           "nul",
                           "",
                           " "}) {
    // With exceptions turned off, the library returns a discarded value for bad text, which has to
    // match an empty result from parse_json.
    const Json expected = Json::parse(text, nullptr, false);
    const auto read = parse_json(text);
    ASSERT_EQ(read.has_value(), !expected.is_discarded()) << text;
    if (!read) continue;
    EXPECT_EQ(read->dump(), expected.dump()) << text;
    // Equal text is not enough: the library keeps signed, unsigned and floating numbers as
    // different types, and a signed and an unsigned 7 are both written as 7.
    EXPECT_EQ(read->type(), expected.type()) << text;
  }
}

TEST(ToText, KeepsOrderAndWritesNumbersShort) {
  const auto value =
      parse_json(R"({"z": 3.0, "a": [0.1, -2, true, null, {}], "é\n": "\u0001\"", "m": 1e300})");
  ASSERT_TRUE(value);
  // z stays before a although it sorts after it. 3.0 loses its fraction, é stays as it is, and the
  // control character comes out as an escape.
  EXPECT_EQ(to_text(*value), R"({"z":3,"a":[0.1,-2,true,null,{}],"é\n":"\u0001\"","m":1e+300})");
  // The byte c3 begins a two-byte UTF-8 character whose second byte is missing. The library's
  // strict dump would throw here; to_text has to give text that can still be parsed.
  EXPECT_TRUE(parse_json(to_text(Json("cut in h\xc3"))));
}

TEST(JsonReaders, AcceptOnlyTheirTypeWithinBounds) {
  // The upper bound is 2^32 - 1, the largest unsigned 32-bit number, and it is included.
  const auto whole = [](const Json& v) { return read_whole(v, 0, 4294967295); };
  EXPECT_EQ(whole(3), 3);
  // A floating number is accepted when it has no fraction, so 3.0 reads as 3 while 3.5 below is
  // refused.
  EXPECT_EQ(whole(3.0), 3);
  EXPECT_EQ(whole(4294967295u), 4294967295);
  // 4294967296 is one above the bound. UINT64_MAX would turn into -1 if it were converted to a
  // signed number, and 1e300 and infinity fit no integer, so the range has to be checked before
  // any conversion.
  for (const Json& bad :
       {Json(3.5), Json(-1), Json(4294967296), Json(1e300), Json(UINT64_MAX), Json("3"), Json(true), Json(),
        Json(std::numeric_limits<double>::infinity()), Json(std::numeric_limits<double>::quiet_NaN())}) {
    EXPECT_FALSE(whole(bad)) << bad;
  }
  EXPECT_EQ(read_real(2, -2, 2), 2.0);
  EXPECT_FALSE(read_real(2.001, -2, 2));
  // Comparisons with NaN are false, so a check that merely asks whether the value lies below or
  // above the range would let it through.
  EXPECT_FALSE(read_real(std::numeric_limits<double>::quiet_NaN(), -2, 2));
  EXPECT_FALSE(read_bool(1));
  EXPECT_EQ(read_text("abc", 1, 3), "abc");
  EXPECT_FALSE(read_text("abcd", 1, 3));
  EXPECT_FALSE(read_text("", 1, 3));
  // The bound holds for each component and not for the length: this vector is about 10.4 long and
  // passes, while a component of 10.1 below is refused.
  EXPECT_EQ(read_vec3(Json{1, -2.5, 10}, 10), Vec3(1, -2.5, 10));
  for (const Json& bad : {Json{1, 2}, Json{1, 2, 3, 4}, Json{1, 2, 10.1}, Json{1, 2, "3"}, Json(1)}) {
    EXPECT_FALSE(read_vec3(bad, 10)) << bad;
  }
}

TEST(JsonRecords, AnswerForWrongShapesToo) {
  const Json record{{"a", 1}, {"b", {{"c", 2}}}};
  EXPECT_EQ(field(field(record, "b"), "c"), 2);
  // The value of a is a number and has no fields; asking it for one gives null like an absent key
  // does.
  EXPECT_TRUE(field(field(record, "a"), "c").is_null());
  EXPECT_TRUE(field(record, "x").is_null());
  // The list names what is allowed, not what is required, so the absent optional key does no harm.
  EXPECT_TRUE(has_only_keys(record, {"b", "a", "optional"}));
  EXPECT_FALSE(has_only_keys(record, {"a"}));
  // An empty array has no forbidden keys either, but it is refused because it is not an object.
  EXPECT_FALSE(has_only_keys(Json::array(), {"a"}));
}

}  // namespace
}  // namespace zrv
