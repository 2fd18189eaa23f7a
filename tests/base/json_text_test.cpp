/*
 * Checks the direct JSON writer by its exact text and by reading that text back with the library.
 * append_number adds a number to a string; JsonText builds nested values from begin, key, value
 * and end calls and sets the commas itself.
 */
#include "base/json_text.h"

#include <gtest/gtest.h>

#include "base/json.h"

namespace zrv {
namespace {

TEST(JsonText, WritesTheShortestNumberThatReadsBack) {
  const struct {
    double value;
    const char* text;
  } cases[] = {{0.0, "0"},
               {7.0, "7"},
               {-0.5, "-0.5"},
               {1.02, "1.02"},
               {-12.345, "-12.345"},
               {0.001, "0.001"},
               {-3.1415, "-3.1415"},
               {-0.0, "0"},
               {1.0 / 3, "0.3333333333333333"},
               {0.1 + 0.2, "0.30000000000000004"},
               {1e300, "1e+300"},
               {3e12, "3000000000000"},
               {-0.007, "-0.007"}};
  for (const auto& c : cases) {
    std::string text;
    append_number(text, c.value);
    EXPECT_EQ(text, c.text);
    // -0.0 is written as 0 and still passes here, because the two zeros compare equal.
    EXPECT_EQ(Json::parse(text).get<double>(), c.value);
  }
}

TEST(JsonText, NestsAndEscapes) {
  JsonText out;
  out.begin_object();
  out.field("name", "a\"b\\\n");
  out.key("list");
  out.begin_array();
  out.begin_object();
  out.end_object();
  out.value(1);
  out.value(Vec3{1, 0.5, -2});
  out.end_array();
  out.field("on", true);
  out.end_object();
  EXPECT_EQ(out.text(), R"({"name":"a\"b\\\u000a","list":[{},1,[1,0.5,-2]],"on":true})");
  EXPECT_EQ(Json::parse(out.text())["name"], "a\"b\\\n");
}

}  // namespace
}  // namespace zrv
