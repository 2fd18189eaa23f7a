/*
 * Saves settings through one object and reads them through fresh ones, so the text of the file is
 * what gets tested. Values are JSON under a section and a key, and changes stay in memory until
 * save(). A file that can't be read gives empty settings and one error line.
 */
#include "base/settings.h"

#include <gtest/gtest.h>

#include "base/log.h"
#include "tests/base/temporary_folder.h"

namespace zrv {
namespace {

class SettingsTest : public testing::Test {
 protected:
  Settings load() { return Settings(files_, "a.cfg"); }

  TemporaryFolder folder_;
  Files files_{folder_.path()};
  LogCapture log_;
};

TEST_F(SettingsTest, KeepListsRecordsAndTextsOfAnyKind) {
  // The text contains a line break, an equals sign and brackets, which could pass for the file's
  // own syntax if they were written raw.
  const Json record{{"outfit", "a=b\n[x]"}, {"skins", {1, 2.5, nullptr}}};
  Settings settings = load();
  settings.set("cosmetics", "equipped", record);
  settings.set("cosmetics", "old", 1);
  settings.set("other", "flag", true);
  settings.set("gone", "x", 1);
  settings.erase("cosmetics", "old");
  // Erasing from a section that does not exist changes nothing.
  settings.erase("absent", "x");
  settings.erase_section("gone");
  EXPECT_TRUE(load().get("other", "flag").is_null()) << "written before save()";
  ASSERT_TRUE(settings.save());

  const Settings again = load();
  EXPECT_EQ(again.section("cosmetics"), Json({{"equipped", record}}));
  EXPECT_EQ(again.get("other", "flag"), true);
  EXPECT_TRUE(again.section("gone").is_null());
  EXPECT_TRUE(log_.errors().empty());
}

TEST_F(SettingsTest, ReadsFilesEditedByHand) {
  files_.write("a.cfg", "; sound\r\n\r\n[audio]\r\nvolume = 0.5\r\n# end");
  EXPECT_EQ(load().get("audio", "volume"), 0.5);
}

TEST_F(SettingsTest, BrokenFileIsEmptyAndTold) {
  // The third text has a good y=1 before its cut value, and section a must still be null: a file
  // is taken whole or not at all.
  const char* broken[] = {"x=1\n", "[a]\nx\n", "[a]\ny=1\nx={\"cut", "[a\nx=1\n", "\x01\x02\xff"};
  for (const char* text : broken) {
    files_.write("a.cfg", text);
    EXPECT_TRUE(load().section("a").is_null()) << text;
  }
  EXPECT_EQ(log_.errors(), std::vector<std::string>(std::size(broken), "Unreadable settings file a.cfg"));
}

}  // namespace
}  // namespace zrv
