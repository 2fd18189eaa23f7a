/*
 * Tries ZrvStrictJson::valid on texts at the edge of what it accepts. Without a schema it judges
 * syntax, nesting, length, number range and character encoding; with a schema and a model's name
 * it also refuses fractions and exponents where the schema wants whole numbers. The tests keep no
 * shared state.
 */
#include "sim/wire/strict_json.h"

#include <gtest/gtest.h>

#include "base/json.h"

namespace zrv {
namespace {

// Depth 1 is "[]", depth 2 "[[]]"; the brackets always balance, so a refusal is due to the depth.
std::string nested(std::size_t depth) {
  return std::string(depth, '[') + std::string(depth, ']');
}

// The deepest nesting that passes is 32. The length limit is 65536 bytes: 65534 letters and two
// quotes just fit. The 60000 open brackets are below that limit.
TEST(StrictJson, AcceptsBoundedJsonAndNothingElse) {
  const struct {
    std::string text;
    bool accepted;
  } cases[] = {
      {R"( {"a" : [ 1 , true , null , "x" ] , "b":{}} )", true},
      {nested(32), true},
      {nested(33), false},
      {std::string(60000, '['), false},
      {'"' + std::string(65534, 'x') + '"', true},
      {'"' + std::string(65535, 'x') + '"', false},
      {"", false},
      {"[1,]", false},
      {"[1 2]", false},
      {"{\"a\":1,}", false},
      {"{\"a\"}", false},
      {"{a:1}", false},
      {"[1}", false},
      {"1 1", false},
      {"tru", false},
      {"\v1", false},
  };
  for (const auto& c : cases) EXPECT_EQ(ZrvStrictJson::valid(c.text), c.accepted) << c.text.substr(0, 60);
}

// 1e308 fits a double and 1e309 doesn't. Zeros in front are fine in an exponent but not in the
// number.
TEST(StrictJson, Numbers) {
  for (const char* good :
       {"0", "-0", "10", "0.5", "1E5", "1e+05", "1e308", "1e-308", "1e0000000308", "-1.25e-3"}) {
    EXPECT_TRUE(ZrvStrictJson::valid(good)) << good;
  }
  for (const char* bad :
       {"01", "1.", ".5", "+1", "-", "1e", "1e+", "1-1", "1e5.0", "1e309", "2e308", "1e1000"}) {
    EXPECT_FALSE(ZrvStrictJson::valid(bad)) << bad;
  }
  // Up to 128 characters pass, however valid the digits of a longer number are.
  EXPECT_TRUE(ZrvStrictJson::valid(std::string(128, '1')));
  EXPECT_FALSE(ZrvStrictJson::valid(std::string(129, '1')));
}

// Surrogate escapes have to come as a pair, high one first. Raw bytes have to be proper UTF-8,
// which rules out encoded surrogates and overlong forms.
TEST(StrictJson, QuotedTexts) {
  for (const char* good :
       {R"("\"\\\/\b\f\n\r\t\u00e9\u00E9")", R"("\ud83d\ude00")", "\"\xc3\xa9\xf0\x9f\x98\x80\""}) {
    EXPECT_TRUE(ZrvStrictJson::valid(good)) << good;
  }
  for (const char* bad :
       {"\"\t\"", R"("\x")", R"("\u12g4")", R"("\u123")", R"("\ud83d")", R"("\ude00")", R"("\ud83d\u0041")",
        R"("\ud83dxude00")", "\"\xed\xa0\x80\"", "\"\xc0\xaf\"", "\"\xff\"", "\"open", "\"open\\"}) {
    EXPECT_FALSE(ZrvStrictJson::valid(bad)) << bad;
  }
}

TEST(StrictJson, WholeNumbersOfTheSchemaHaveNoFraction) {
  const auto schema = WireSchema::parse(*parse_json(R"({
    "enums": {},
    "models": {
      "Inner": {"n": {"type": "uint?", "required": true}},
      "Outer": {"list": {"type": "int[]", "required": true}, "inner": {"type": "Inner[]", "required": true}}
    },
    "field_order": {"Inner": ["n"], "Outer": ["list", "inner"]}})"));
  ASSERT_TRUE(schema);
  const auto valid = [&](const char* text) { return ZrvStrictJson::valid(text, "Outer", *schema); };
  // The 1.5 passes because the schema doesn't know "other".
  EXPECT_TRUE(valid(R"({"list":[1,2],"inner":[{"n":3}],"other":1.5})"));
  EXPECT_FALSE(valid(R"({"list":[1,2.0]})"));
  EXPECT_FALSE(valid(R"({"inner":[{"n":3e0}]})"));
  EXPECT_FALSE(valid(R"({"inner":[{"\u006e":3.0}]})")) << "a key counts as what it says";
}

}  // namespace
}  // namespace zrv
