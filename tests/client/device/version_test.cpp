#include "client/device/version.h"

#include <gtest/gtest.h>

#include "base/features.h"
#include "base/files.h"
#include "base/json.h"
#include "tests/sim/resource_folder.h"

namespace zrv {
namespace {

TEST(ZrvVersion, ComparesByPrecedence) {
  const struct {
    const char *a, *b;
    int order;
  } cases[] = {
      {"1.2.0", " v1.2 ", 0},
      {"1.2.0+7", "1.2.0", 0},
      {"1.x", "1.0.0.9", 0},
      {"1.10.0", "1.9.9", 1},
      {"1.2.0-rc.1", "1.2.0", -1},
      {"1.2.0-alpha.10", "1.2.0-alpha.9", 1},
      {"1.2.0-alpha", "1.2.0-alpha.1", -1},
      {"1.2.0-1", "1.2.0-alpha", -1},
      {"1.2.0-beta", "1.2.0-alpha.5", 1},
      {"", "0.0.0", 0},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(ZrvVersion::compare(c.a, c.b), c.order) << c.a << " and " << c.b;
    EXPECT_EQ(ZrvVersion::compare(c.b, c.a), -c.order) << c.b << " and " << c.a;
  }
}

class VersionTest : public testing::Test {
 protected:
  ZrvVersion running(const char* record, const Features& features = {}) {
    content.write("Content/version.json", record);
    return {content.resources(), features};
  }
  ResourceFolder content;
};

TEST_F(VersionTest, KnowsItself) {
  EXPECT_EQ(running(R"({"version": "1.2.3", "version_code": 7, "build": "x"})").stamp(), "v1.2.3 (x)");
  EXPECT_EQ(running(R"({"version": 3, "build": "x"})").stamp(), "v0.0.0 (x)");
  EXPECT_EQ(running("[damaged").stamp(), "v0.0.0 (unknown)");
  EXPECT_EQ(running("{}", {.mobile = true}).platform(), "android");
}

TEST_F(VersionTest, KnowsNewerBuildsByTheirCodeFirst) {
  const ZrvVersion version = running(R"({"version": "1.2.0", "version_code": 7})");
  const std::pair<const char*, bool> cases[] = {
      {R"({"version_code": 8, "version": "0.1"})", true},
      {R"({"version_code": 7, "version": "9.0"})", false},
      {R"({"version_code": 7.9})", false},
      {R"({"version_code": 1e300})", true},
      {R"({"version_code": "8", "version": "1.3"})", true},
      {R"({"version": "1.2.0"})", false},
      {R"({"version": ""})", false},
      {"[]", false},
      {"null", false},
  };
  for (const auto& [manifest, newer] : cases)
    EXPECT_EQ(version.newer_available(*parse_json(manifest)), newer) << manifest;
}

TEST_F(VersionTest, TellsItsNewsOnce) {
  const TemporaryFolder folder;
  Files files(folder.path());
  const ZrvVersion old = running(R"({"version_code": 7})"), next = running(R"({"version_code": 8})");
  EXPECT_TRUE(old.should_show_whats_new(files));
  old.mark_whats_new_seen(files);
  EXPECT_FALSE(old.should_show_whats_new(files));
  EXPECT_TRUE(next.should_show_whats_new(files));
  files.write("whats-new.cfg", "[damaged");
  EXPECT_TRUE(old.should_show_whats_new(files));
  old.mark_whats_new_seen(files);
  EXPECT_FALSE(old.should_show_whats_new(files));
}

TEST_F(VersionTest, ReadsTheChangelog) {
  EXPECT_TRUE(read_changelog(content.resources()).empty());
  content.write("Content/changelog.json", R"({"releases": [
    {"version": "2", "summary": "Two.", "sections": {"added": ["A", 3, ""], "fixed": "no list"}}, 5]})");
  const auto releases = read_changelog(content.resources());
  ASSERT_EQ(releases.size(), 2u);
  EXPECT_EQ(releases[0].summary, "Two.");
  EXPECT_EQ(releases[0].added, std::vector<std::string>{"A"});
  EXPECT_TRUE(releases[0].fixed.empty());
}

}  // namespace
}  // namespace zrv
