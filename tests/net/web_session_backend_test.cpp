#include "net/web_session_backend.h"

#include <gtest/gtest.h>

#include <vector>

namespace zrv {
namespace {

constexpr std::size_t MOST = WebSessionBackend::MAX_RECORD_BYTES;

// A page that keeps the record, until `says` takes its place.
struct Page {
  std::optional<std::string> request(const std::string& operation, const std::string& text) {
    asked.push_back(operation);
    if (says) return *says;
    if (operation != "load") record = text;
    return to_text({{"ok", true}, {"value", operation == "load" ? record : ""}});
  }

  std::string record;
  std::optional<std::optional<std::string>> says;
  std::vector<std::string> asked;
  WebSessionBackend backend{
      [this](const auto& operation, const auto& text) { return request(operation, text); }};
};

TEST(WebSessionBackend, KeepsTheRecordInThePage) {
  Page page;
  EXPECT_EQ(page.backend.load_session(), "");
  const std::string longest(MOST, 'x');
  EXPECT_TRUE(page.backend.save_session(longest));
  EXPECT_EQ(page.backend.load_session(), longest);
  const std::size_t questions = page.asked.size();
  EXPECT_FALSE(page.backend.save_session(longest + "x"));
  EXPECT_EQ(page.asked.size(), questions) << "too long to ask for";
  EXPECT_EQ(page.backend.load_session(), longest) << "and no fault of the page";
  page.backend.clear_session();
  EXPECT_EQ(page.backend.load_session(), "");
}

TEST(WebSessionBackend, TrustsNoPageThatHasAnsweredWrongly) {
  struct Case {
    const char* name;
    std::optional<std::string> answer;
    const char* operation = "load";
  };
  const Case cases[] = {
      {"none", std::nullopt},
      {"no JSON", "{"},
      {"no object", "[true, \"\"]"},
      {"refused", R"({"ok": false, "value": ""})"},
      {"no bool", R"({"ok": 1, "value": ""})"},
      {"no text", R"({"ok": true, "value": null})"},
      {"without a value", R"({"ok": true})"},
      {"a third key", R"({"ok": true, "value": "", "more": 1})"},
      {"too long a record", to_text({{"ok", true}, {"value", std::string(MOST + 1, 'x')}})},
      {"too long an answer", R"({"ok": true, "value": ""})" + std::string(65536, ' ')},
      {"a value for what was saved", R"({"ok": true, "value": "x"})", "save"},
      {"a value for what was cleared", R"({"ok": true, "value": "x"})", "clear"},
  };
  for (const Case& c : cases) {
    SCOPED_TRACE(c.name);
    Page page;
    ASSERT_TRUE(page.backend.save_session("record"));
    page.says = c.answer;
    const std::string_view operation = c.operation;
    if (operation == "clear") {
      page.backend.clear_session();
    } else if (operation == "save") {
      EXPECT_FALSE(page.backend.save_session("new"));
    } else {
      EXPECT_EQ(page.backend.load_session(), "");
    }

    page.says.reset();
    page.asked.clear();
    EXPECT_EQ(page.backend.load_session(), "");
    EXPECT_FALSE(page.backend.save_session("record"));
    EXPECT_TRUE(page.asked.empty());
    page.backend.clear_session();
    EXPECT_EQ(page.asked, std::vector<std::string>{"clear"}) << "whatever the page still keeps has to go";
  }
}

TEST(WebSessionBackend, HasNoRecordWithoutAPage) {
  WebSessionBackend backend(page_request());
  EXPECT_FALSE(backend.save_session("record"));
  EXPECT_EQ(backend.load_session(), "");
}

}  // namespace
}  // namespace zrv
