// g++ 12 turns some uses of co_await into double frees and wild jumps. The sanitizer build uses clang, so
// nothing else would find them.
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>
#include <string_view>

#include "project_paths.h"

namespace zrv {
namespace {

std::string without_comments(std::string code) {
  for (std::size_t at = code.find("//"); at != std::string::npos; at = code.find("//", at)) {
    code.erase(at, code.find('\n', at) - at);
  }
  return code;
}

// Safe are `co_await x;`, `... = co_await x;` and `co_return co_await x;`, also behind an `if (...)`.
bool safe_before(std::string_view before) {
  const std::size_t end = before.find_last_not_of(" \n");
  if (end == std::string_view::npos) return true;
  before = before.substr(0, end + 1);
  for (const char* last : {"=", ")", ":", "else", "co_return", "operator"}) {
    if (before.ends_with(last)) return true;
  }
  return false;
}

// The first statement that awaits inside a condition or a larger expression, or that builds a record or a
// lambda with braces; empty when there is none.
std::string unsafe_await(const std::string& source) {
  const std::string code = without_comments(source);
  for (std::size_t at = code.find("co_await"); at != std::string::npos; at = code.find("co_await", at + 1)) {
    const std::size_t start = code.find_last_of(";{}", at) + 1;
    const std::string before = code.substr(start, at - start);
    const std::string after = code.substr(at, code.find(';', at) - at);
    const bool braces = after.find('{') != std::string::npos && !before.ends_with("operator ");
    if (braces || !safe_before(before)) return before + after;
  }
  return "";
}

TEST(AwaitStyle, FindsWhatGccBreaks) {
  for (const char* code : {"{ if (co_await ready()) return; }", "{ if (!co_await ready()) ++n; }",
                           "{ const bool ok = (co_await get()).ok; }", "{ co_await send({.id = id}); }",
                           "{ x = co_await call([this] { return 1; }); }"}) {
    EXPECT_NE(unsafe_await(code), "") << code;
  }
  for (const char* code :
       {"{ co_await a; }", "{ const auto [x, y] = co_await a(b(), std::move(c));\n if (x) {} }",
        "{ co_return co_await a; }", "{ if (late) co_await a; else co_await b; }", "// co_await {\n f({1});",
        "Awaiter operator co_await() && { return {}; }"}) {
    EXPECT_EQ(unsafe_await(code), "") << code;
  }
}

TEST(AwaitStyle, SourcesAwaitInStatementsOfTheirOwn) {
  const std::filesystem::path root = ZRV_SOURCE_DIR;
  for (const char* folder : {"src", "backend", "tools"}) {
    if (!std::filesystem::exists(root / folder)) continue;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(root / folder)) {
      const auto extension = entry.path().extension();
      if (extension != ".h" && extension != ".cpp") continue;
      std::ifstream file(entry.path());
      const std::string source(std::istreambuf_iterator<char>(file), {});
      EXPECT_EQ(unsafe_await(source), "")
          << entry.path()
          << ": give the value, the record or the lambda a name in a statement before or after";
    }
  }
}

}  // namespace
}  // namespace zrv
