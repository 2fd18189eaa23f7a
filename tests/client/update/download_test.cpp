// Downloads from a website over TLS that cuts, lies and leads elsewhere.
#include <filesystem>

#include "base/features.h"
#include "base/random.h"
#include "client/device/platform.h"
#include "client/device/version.h"
#include "client/update/update_check.h"
#include "client/update/update_flow.h"
#include "client/update/update_manifest.h"
#include "tests/backend/line.h"
#include "tests/sim/resource_folder.h"
#include "tools/local/certificates.h"

namespace zrv {
namespace {

const std::string HOST(ZrvUpdateManifest::HOST);
const std::string SITE = "https://" + HOST;

struct Download : testing::Test {
  struct Site {
    Certificate authority = make_authority("download site");
    Certificate own = issue_certificate(authority, "DNS:" + HOST);
  };
  static const Site& site() {
    static const Site made;
    return made;
  }

  Download() {
    package.resize(300000);
    for (std::size_t i = 0; i < package.size(); ++i) package[i] = static_cast<char>(i * i >> 7);
    info = {.ok = true,
            .code = "ok",
            .newer = true,
            .version = "1.3.0",
            .version_code = 8,
            .sha256 = sha256_hex(package),
            .size_bytes = static_cast<std::int64_t>(package.size()),
            .url = SITE + "/download/zorvane.apk"};
  }
  ~Download() override { std::filesystem::remove_all(folder); }

  HttpAnswer answer(const HttpCall& call) {
    calls.push_back(call);
    if (!scripted.empty()) {
      HttpAnswer next = std::move(scripted.front());
      scripted.erase(scripted.begin());
      return next;
    }
    const auto range = call.headers.find("range");
    if (range == call.headers.end() || ignores_ranges)
      return {200, package, "application/octet-stream", {}, cut};
    const std::size_t from = std::stoul(range->second.substr(6));
    return part(from, package.substr(from));
  }
  static HttpAnswer part(std::size_t from, std::string bytes) {
    const std::string range =
        "bytes " + std::to_string(from) + "-" + std::to_string(from + bytes.size() - 1) + "/*";
    return {206, std::move(bytes), "application/octet-stream", {{"Content-Range", range}}};
  }
  static HttpAnswer redirect(const std::string& to) { return {302, "", "text/plain", {{"Location", to}}}; }

  bool run(Task<bool> task) {
    for (int i = 0; i < 20000 && !task.done(); ++i) turn();
    EXPECT_TRUE(task.done());
    return task.done() && task.take();
  }
  void turn() {
    clock.advance_ms(1);
    loop.turn();
    server.poll(0);
  }
  std::string fetch() {
    const bool done = run(downloader.start(info));
    EXPECT_EQ(done, downloader.code() == "ok");
    return downloader.code();
  }
  std::int64_t kept() const {
    std::error_code none;
    const auto size = std::filesystem::file_size(files.path(ZrvUpdateDownloader::part_path(info)), none);
    return none ? -1 : static_cast<std::int64_t>(size);
  }

  ResourceFolder content;
  const ZrvVersion running = [this] {
    content.write("Content/version.json", R"({"version": "1.2.0", "version_code": 7})");
    return ZrvVersion(content.resources(), {});
  }();
  std::filesystem::path folder = std::filesystem::path(testing::TempDir()) / ("zrv_update_" + make_uuid());
  Files files{folder};
  ManualClock clock;
  MainLoop loop{clock};
  HttpServer server{0, [this](const HttpCall& call) { return answer(call); }, site().own.certificate,
                    site().own.key};
  const HttpDetour detour{HOST + ":443:127.0.0.1:" + std::to_string(server.port()),
                          site().authority.certificate};
  ZrvUpdateDownloader downloader{loop, files, running, detour};
  std::string package;
  UpdateInfo info;
  std::vector<HttpAnswer> scripted;
  std::vector<HttpCall> calls;
  bool ignores_ranges = false;
  std::int64_t cut = -1;
};

TEST_F(Download, GoesOnWhereItWasCut) {
  for (const std::int64_t at : {std::int64_t{0}, std::int64_t{150000}, info.size_bytes - 1}) {
    SCOPED_TRACE(at);
    cut = at;
    calls.clear();
    EXPECT_EQ(fetch(), "network");
    EXPECT_EQ(kept(), at);
    EXPECT_FALSE(std::filesystem::exists(files.path(ZrvUpdateDownloader::apk_path(info))));
    cut = -1;
    EXPECT_EQ(fetch(), "ok");
    EXPECT_EQ(calls.back().headers.count("range"), at > 0 ? 1u : 0u);
    EXPECT_EQ(read_file(downloader.final_path()), package);
    EXPECT_EQ(kept(), -1);
    calls.clear();
    EXPECT_EQ(fetch(), "ok") << "it is there already";
    EXPECT_TRUE(calls.empty());
    downloader.cancel(info);
    files.remove(ZrvUpdateDownloader::apk_path(info));
  }
}

TEST_F(Download, ASiteWithoutRangesSendsAllOfItAgain) {
  cut = 100000;
  fetch();
  cut = -1;
  ignores_ranges = true;
  EXPECT_EQ(fetch(), "ok");
  EXPECT_EQ(read_file(downloader.final_path()), package);
}

TEST_F(Download, OnlyThePublishedPackageIsKept) {
  const std::string another(package.size(), 'x');
  const std::string ORIGIN_404 = "http_404";
  const struct {
    const char* name;
    std::vector<HttpAnswer> answers;
    std::string code;
    std::int64_t kept;
  } cases[] = {
      {"another package", {{200, another}}, "bad_hash", -1},
      {"too long", {{200, package + "x"}}, "size_mismatch", -1},
      {"too short", {{200, package.substr(1)}}, "size_mismatch", -1},
      {"gone", {{404, "not here"}}, ORIGIN_404, 0},
      {"elsewhere", {redirect("https://evil.example/a.apk")}, "untrusted_url", 0},
      {"elsewhere, in short", {redirect("//evil.example/a.apk")}, "untrusted_url", 0},
      {"in circles", std::vector<HttpAnswer>(4, redirect("/download/a.apk")), "too_many_redirects", 0},
      {"moved on the site", {redirect("/b.apk"), redirect(SITE + "/c.apk")}, "ok", -1},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    scripted = c.answers;
    EXPECT_EQ(fetch(), c.code);
    EXPECT_EQ(kept(), c.kept);
    downloader.cancel(info);
    files.remove(ZrvUpdateDownloader::apk_path(info));
  }
}

TEST_F(Download, AnotherPartThanAskedForIsDropped) {
  cut = 1000;
  fetch();
  scripted = {part(2000, package.substr(2000))};
  EXPECT_EQ(fetch(), "size_mismatch");
  EXPECT_EQ(kept(), -1);
  cut = -1;
  EXPECT_EQ(fetch(), "ok");
}

TEST_F(Download, AFullDiskIsNoDamage) {
  ASSERT_TRUE(make_folders(files.path("updates")));
  std::filesystem::create_symlink("/dev/full", files.path(ZrvUpdateDownloader::part_path(info)));
  EXPECT_EQ(fetch(), "storage");
  files.remove(ZrvUpdateDownloader::part_path(info));
  EXPECT_EQ(fetch(), "ok");
}

TEST_F(Download, PausesStallsAndIsCancelled) {
  Task<bool> running_one = downloader.start(info);
  EXPECT_FALSE(run(downloader.start(info))) << "one at a time";
  while (downloader.received() == 0) turn();
  downloader.pause();
  EXPECT_FALSE(run(std::move(running_one)));
  EXPECT_EQ(downloader.code(), "paused");
  EXPECT_EQ(kept(), downloader.received());
  EXPECT_EQ(fetch(), "ok");

  downloader.cancel(info);
  files.remove(ZrvUpdateDownloader::apk_path(info));
  Task<bool> stalled = downloader.start(info);
  for (int i = 0; i < 5; ++i) loop.turn();  // nobody answers
  clock.advance_ms(30001);
  loop.turn();
  loop.turn();
  EXPECT_EQ(downloader.code(), "network");
}

struct Installer : ZrvPlatform {
  bool has_native_method(std::string_view) const override { return true; }
  bool can_install_updates() override { return allowed; }
  void install_update(const std::string& path, const std::string& sha256) override {
    installed = path + sha256;
  }
  bool allowed = false;
  std::string installed;
};

struct UpdateFlowTest : Download {
  Json manifest() const {
    return {
        {"version", "1.3.0"}, {"version_code", 8}, {"sha256", info.sha256}, {"size_bytes", info.size_bytes}};
  }
  Installer installer;
  ZrvUpdateCheck check{[](HttpRequest) { return Promise<HttpResponse>().future(); }, running};
};

TEST_F(UpdateFlowTest, LeadsToTheInstaller) {
  using State = ZrvUpdateFlow::State;
  ZrvUpdateFlow flow(check, downloader, files, running, &installer);
  flow.offer(manifest());
  EXPECT_EQ(flow.state(), State::available);
  cut = 1000;
  flow.start_download();
  for (int i = 0; i < 20000 && flow.state() == State::downloading; ++i) turn();
  EXPECT_EQ(flow.error(), "network");
  flow.offer(manifest());
  EXPECT_EQ(flow.state(), State::paused) << "what has come is there";
  cut = -1;
  flow.start_download();
  for (int i = 0; i < 20000 && flow.state() == State::downloading; ++i) turn();
  ASSERT_EQ(flow.state(), State::ready);
  flow.install();
  EXPECT_EQ(flow.state(), State::needs_permission);
  installer.allowed = true;
  installer.platform_resumed.emit();
  EXPECT_EQ(flow.state(), State::ready);
  flow.install();
  EXPECT_EQ(installer.installed, downloader.final_path().string() + info.sha256);
  installer.update_install.emit("failed:not_apk");
  EXPECT_EQ(flow.error(), "not_apk");
}

TEST_F(UpdateFlowTest, SendsOthersToTheWebsite) {
  using State = ZrvUpdateFlow::State;
  ZrvUpdateFlow desktop(check, downloader, files, running, nullptr);
  desktop.offer(manifest());
  EXPECT_EQ(desktop.state(), State::website);
  desktop.offer(Json());
  EXPECT_EQ(desktop.error(), "check_failed");
  Json old = manifest();
  old["version"] = "1.1.0";
  old["version_code"] = 6;
  desktop.offer(old);
  EXPECT_EQ(desktop.state(), State::up_to_date);

  for (const char* name : {"updates/zrv-7-aa.apk", "updates/zrv-8-aa.apk", "updates/zrv--1-aa.apk"})
    ASSERT_TRUE(files.write(name, "x"));
  desktop.prune_installed();
  EXPECT_EQ(files.list("updates"), (std::vector<std::string>{"zrv--1-aa.apk", "zrv-8-aa.apk"}));
}

}  // namespace
}  // namespace zrv
