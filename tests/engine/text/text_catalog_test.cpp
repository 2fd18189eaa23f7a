#include "engine/text/text_catalog.h"

#include <gtest/gtest.h>

#include "tests/sim/resource_folder.h"

namespace zrv {
namespace {

TEST(TextCatalog, FillsPlaceholders) {
  const ZrvTextCatalog texts{};
  const struct {
    const char* sentence;
    ZrvTextCatalog::Values values;
    const char* shown;
  } cases[] = {
      {"{bearing} · {distance} m", {{"bearing", "Left"}, {"distance", 12}}, "Left · 12 m"},
      {"{count}/{max}", {{"count", -3}}, "-3/{max}"},
      {"{name}, {name}!", {{"name", std::string("Marlo")}, {"Name", "no"}}, "Marlo, Marlo!"},
      {"{a} {b} {c}", {{"a", 0.25}, {"b", 3.0}, {"c", true}}, "0.25 3 true"},
      {"{first} {second}",
       {{"first", "{second}"}, {"second", "{first}{second}"}},
       "{first}{second} {first}{second}"},
      {"{}", {{"", "{}{}"}}, "{}{}"},
  };
  for (const auto& c : cases) EXPECT_EQ(texts.message(c.sentence, c.values), c.shown) << c.sentence;
}

TEST(TextCatalog, SpeaksTheFirstLanguageItKnows) {
  ResourceFolder folder;
  folder.write("Content/Texts/de.json",
               R"({"Back": "Zurück", "{n} left": "Noch {n}", "Home": 7, "Play": ""})");
  folder.write("Content/Texts/fr.json", "[damaged");
  using Languages = std::vector<std::string>;
  const auto back = [&](const Languages& languages) {
    return ZrvTextCatalog(folder.resources(), languages).message("Back");
  };
  EXPECT_EQ(back({"de_AT.UTF-8"}), "Zurück");
  EXPECT_EQ(back({"../de", "fr-CH", "de"}), "Zurück");
  EXPECT_EQ(back({"en_GB", "de"}), "Back");
  EXPECT_EQ(back({"it"}), "Back");
  const ZrvTextCatalog german(folder.resources(), {"de"});
  EXPECT_EQ(german.message("{n} left", {{"n", 2}}), "Noch 2");
  for (const char* missing : {"Home", "Play", "Store"}) EXPECT_EQ(german.message(missing), missing);
}

}  // namespace
}  // namespace zrv
