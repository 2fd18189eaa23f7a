#include <gtest/gtest.h>

#include "base/features.h"
#include "base/json.h"
#include "base/text.h"
#include "client/device/version.h"
#include "client/update/update_check.h"
#include "client/update/update_manifest.h"
#include "tests/sim/resource_folder.h"

namespace zrv {
namespace {

const ZrvVersion& running() {
  static const ZrvVersion version = [] {
    ResourceFolder content;
    content.write("Content/version.json", R"({"version": "1.2.0", "version_code": 7})");
    return ZrvVersion(content.resources(), {});
  }();
  return version;
}

TEST(UpdateManifest, TrustsTheDownloadSiteOnly) {
  const std::string host(ZrvUpdateManifest::HOST);
  const std::string site = "https://" + host;
  const std::pair<std::string, bool> cases[] = {
      {site + "/a.apk?x=1", true},
      {"https://" + upper_case(host) + ":443/a", true},
      {site + "/" + std::string(512 - site.size() - 1, 'a'), true},
      {site + "/" + std::string(512 - site.size(), 'a'), false},
      {site, false},
      {"http://" + host + "/a", false},
      {site + ":444/a", false},
      {site + ".evil.example/a", false},
      {"https://me@" + host + "/a", false},
      {site + "/a/../b", false},
      {site + "/a/./b", false},
      {site + "/a/..", false},
      {site + "//evil.example/a", false},
      {site + "/a b", false},
      {site + "/a#b", false},
      {site + "/a\\b", false},
  };
  for (const auto& [url, allowed] : cases) EXPECT_EQ(ZrvUpdateManifest::allowed_url(url), allowed) << url;
}

UpdateInfo parse(const std::string& changes) {
  Json manifest = *parse_json(R"({"version": "1.3.0", "version_code": 8, "size_bytes": 5})");
  manifest["sha256"] = std::string(64, 'a');
  manifest.update(*parse_json(changes));
  return ZrvUpdateManifest::parse(manifest, running());
}

TEST(UpdateManifest, TellsWhatIsWrong) {
  const std::pair<const char*, const char*> cases[] = {
      {"{}", "ok"},
      {R"({"url": null, "path": "/download/x.apk"})", "ok"},
      {R"({"version_code": null})", "ok"},
      {R"({"version_code": 0})", "invalid_manifest"},
      {R"({"version_code": 12.5})", "invalid_manifest"},
      {R"({"version_code": 2100000001})", "invalid_manifest"},
      {R"({"version_code": "8"})", "invalid_manifest"},
      {R"({"version": ""})", "invalid_manifest"},
      {R"({"url": "https://evil.example/a"})", "untrusted_url"},
      {R"({"url": 3})", "untrusted_url"},
      {R"({"path": "//evil.example/a"})", "untrusted_url"},
      {R"({"size_bytes": 0})", "incomplete"},
      {R"({"size_bytes": 536870913})", "incomplete"},
      {R"({"sha256": "ABC"})", "incomplete"},
  };
  for (const auto& [changes, code] : cases) {
    const UpdateInfo info = parse(changes);
    EXPECT_EQ(info.code, code) << changes;
    EXPECT_EQ(info.ok, info.code == "ok") << changes;
  }
  EXPECT_EQ(ZrvUpdateManifest::parse(Json(), running()).code, "invalid_manifest");
  EXPECT_EQ(parse(R"({"path": "/download/x.apk"})").url,
            std::string(ZrvUpdateManifest::ORIGIN) + "/download/x.apk");
  EXPECT_EQ(parse(R"({"changelog_url": "https://evil.example/"})").changelog_url,
            ZrvUpdateManifest::DEFAULT_CHANGELOG);
}

TEST(UpdateManifest, KeepsTwelveShortNotes) {
  Json changes = Json::object();
  for (int i = 0; i < 10; ++i) changes["changelog"]["added"].push_back("  new " + std::to_string(i));
  changes["changelog"]["changed"] = {" ", 3, "first", std::string(300, 'x'), "too many"};
  const UpdateInfo info = parse(to_text(changes));
  ASSERT_EQ(info.notes.size(), 12u);
  EXPECT_EQ(info.notes[9], "new 9");
  EXPECT_EQ(info.notes[10], "first");
  EXPECT_EQ(info.notes[11].size(), 200u);
}

class UpdateCheckTest : public testing::Test {
 protected:
  void ask(bool force = false) { asking.run(check.check(force)); }

  std::vector<Promise<HttpResponse>> sent;
  ZrvUpdateCheck check{[this](const HttpRequest&) { return sent.emplace_back().future(); }, running()};
  int told = 0;
  Connection hearing = check.checked.connect([this](bool) { ++told; });
  Tasks asking;
};

TEST_F(UpdateCheckTest, AsksOnceUnlessForced) {
  ask();
  ask();
  EXPECT_EQ(sent.size(), 1u);
  asking.clear();  // the screen has closed
  sent[0].resolve(
      HttpResponse{.status = 200, .body = R"({"version": "1.3.0)" + std::string(100, '0') + "\"}"});
  EXPECT_EQ(told, 1);
  EXPECT_TRUE(check.fetched() && check.available());
  EXPECT_EQ(check.latest_version().size(), 64u);
  ask();
  EXPECT_EQ(sent.size(), 1u);
  ask(true);
  ASSERT_EQ(sent.size(), 2u);
  sent[1].resolve(HttpResponse{.status = 302});
  EXPECT_TRUE(asking.empty());
  EXPECT_FALSE(check.fetched());
  EXPECT_TRUE(check.available()) << "a failure changes nothing";
  ask(true);
  sent[2].resolve(HttpResponse{.status = 200, .body = "damaged"});
  EXPECT_FALSE(check.available());
  EXPECT_EQ(told, 3);
}

}  // namespace
}  // namespace zrv
