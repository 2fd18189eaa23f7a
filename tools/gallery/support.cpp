// Newer versions, and somebody who is to be reported.
#include "base/json.h"
#include "client/device/platform.h"
#include "client/support/safety_panel.h"
#include "client/update/update_check.h"
#include "client/update/update_screen.h"
#include "tools/gallery/menus.h"

namespace zrv {
namespace {

struct Installer : ZrvPlatform {
  bool has_native_method(std::string_view) const override { return true; }
};

struct Update {
  Update(const GallerySet& set, bool phone)
      : menus(std::make_shared<Menus>(set)),
        check([](HttpRequest) { return Promise<HttpResponse>().future(); }, set.services.version),
        downloader(menus->loop, menus->files, set.services.version),
        flow(check, downloader, menus->files, set.services.version, phone ? &installer : nullptr),
        screen({set.services, menus->frame, menus->navigator, *menus->own.player}, flow, downloader,
               [](const std::string&) { return true; }) {
    flow.offer({{"version", "9.1.0"},
                {"version_code", 2000000},
                {"sha256", std::string(64, 'a')},
                {"size_bytes", 98'000'000},
                {"changelog",
                 {{"summary", "Wet streets, new guns."},
                  {"added", Json::array({"Seven maps have rooms that somebody lives in."})},
                  {"fixed", Json::array({"Bullets are heard on walls."})}}}});
    screen.open();
  }

  std::shared_ptr<Menus> menus;
  Installer installer;
  ZrvUpdateCheck check;
  ZrvUpdateDownloader downloader;
  ZrvUpdateFlow flow;
  UpdateScreen screen;
};

GalleryPage update_page(const char* name, bool phone) {
  return {name, [phone](const GallerySet& set) {
            const auto update = std::make_shared<Update>(set, phone);
            set.ui.hear(set.ui.noticed, [update](WindowNotice) {});
          }};
}

void ask_for_report(const GallerySet& set) {
  const std::string me = "00000000-0000-4000-8000-000000000001", ace = "00000000-0000-4000-8000-000000000002";
  add_menus(set)->navigator.open("settings");
  auto& panel = set.ui.add_layer("Safety", 60).add<ZrvSafetyPanel>(set.services);
  panel.configure(me, {});
  panel.set_context({.id = me, .captured_ms = set.services.clock.ms(), .roster = {{me}, {ace}}});
  panel.open_for(ace, SafetyAction::report, nullptr, "Ace · BLUE · [Turf Runner]");
}

}  // namespace

GalleryPages support_pages() {
  return {
      update_page("update", true), update_page("update_website", false), {"safety_report", ask_for_report}};
}

}  // namespace zrv
