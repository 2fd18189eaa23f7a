// Names that stand in several files as plain text: whoever writes one has to know all places.
#include <filesystem>
#include <fstream>
#include <iterator>
#include <regex>
#include <set>
#include <string>

#include <gtest/gtest.h>

#include "project_paths.h"

namespace fs = std::filesystem;

namespace {

std::string read(const fs::path& file) {
  std::ifstream text(fs::path(ZRV_SOURCE_DIR) / file);
  return {std::istreambuf_iterator<char>(text), {}};
}

// What the groups of `pattern` match, one after the other with a space between.
std::set<std::string> all(const std::string& text, const char* pattern) {
  std::set<std::string> found;
  const std::regex form(pattern);
  for (std::sregex_iterator at(text.begin(), text.end(), form), end; at != end; ++at) {
    std::string words = (*at)[1];
    for (std::size_t i = 2; i < at->size(); ++i) words += " " + (*at)[i].str();
    found.insert(words);
  }
  return found;
}

void expect_all_in(const std::set<std::string>& used, const std::set<std::string>& known, const char* where) {
  EXPECT_FALSE(used.empty());
  for (const std::string& name : used)
    EXPECT_TRUE(known.contains(name)) << name << " is missing in " << where;
}

TEST(Names, ScreensThatAreOpenedExist) {
  std::string client;
  for (const auto& entry : fs::recursive_directory_iterator(fs::path(ZRV_SOURCE_DIR) / "src/client"))
    if (entry.path().extension() == ".cpp") client += read(entry.path());
  std::set<std::string> known = all(client, R"re(navigator_?\.set\("(\w+)")re");
  known.merge(all(client, R"re(navigator_?\.has\("(\w+)")re"));  // may be missing
  expect_all_in(all(client, R"re((?:navigator_?\.open|add_way_back)\("(\w+)")re"), known,
                "client/shell/client_screens.cpp");
}

TEST(Names, CallsToTheBackendAreServedAndTheirRecordsDeclared) {
  const std::string calls = read("src/client/player/calls.h"), routes = read("backend/routes.cpp");
  constexpr const char* PATH = R"re(\{"([A-Z]+)", +"(/[^"?]+))re";
  expect_all_in(all(calls, PATH), all(routes, PATH), "backend/routes.cpp");
  const std::set<std::string> records = all(read("assets/Content/wire-schema.json"), R"re("(\w+)": \{)re");
  for (const std::string& table : {calls, routes})
    expect_all_in(all(table, R"re("([A-Z][a-z]\w+)")re"), records, "wire-schema.json");
}

TEST(Names, TheDemoAllowsOnlyCallsThatThereAre) {
  constexpr const char* PATH = R"re("(/v1/[^"]+)")re";
  std::set<std::string> known = all(read("backend/routes.cpp"), PATH);
  known.insert("/v1/auth/google");  // still to come
  expect_all_in(all(read("src/net/client_edition.cpp"), PATH), known, "backend/routes.cpp");
}

TEST(Names, SkinsOfAllGunsTravel) {
  expect_all_in(all(read("backend/shop.cpp"), R"re(\{"(\w+)", +"weapon")re"),
                all(read("assets/Content/wire-schema.json"), R"re("weapon_skin\.(\w+)": \{)re"),
                "EquippedDto of wire-schema.json");
}

}  // namespace
