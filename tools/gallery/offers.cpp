// What lies before the game while players look at an advertisement or share something, in debug builds.
#include <filesystem>
#include <memory>

#include "base/base64.h"
#include "base/files.h"
#include "base/main_loop.h"
#include "client/offers/debug_ads.h"
#include "client/offers/debug_platform.h"
#include "client/offers/result_card_renderer.h"
#include "client/offers/stand_in_screens.h"
#include "engine/ui/ui_root.h"
#include "tools/gallery/gallery.h"

namespace zrv {
namespace {

struct Phone {
  explicit Phone(const GallerySet& set) : ads(files, set.services.clock) {
    files.remove("debug-ads.cfg");
    ads.configure_test_ads(true, true);
    set.ui.add<StandInScreens>(set.services, ads, platform);
  }

  Files files{std::filesystem::temp_directory_path() / "zrv_gallery"};
  DebugAds ads;
  DebugPlatform platform;
};

GalleryPage page(const char* name, void (*use)(const GallerySet&, Phone&)) {
  return {name, [use](const GallerySet& set) {
            const auto phone = std::make_shared<Phone>(set);
            set.ui.hear(set.ui.noticed, [phone](WindowNotice) {});
            use(set, *phone);
          }};
}

void share_result(const GallerySet& set, Phone& phone) {
  ManualClock clock;
  MainLoop loop(clock);
  const ZrvResultCardRenderer renderer(loop, set.services.fonts, set.services.texts);
  auto card = renderer.render({.winner = Team::red,
                               .local_team = Team::red,
                               .red_score = 200,
                               .blue_score = 134,
                               .human_count = 3,
                               .bot_count = 5,
                               .nameplate_tag = "city_legend"});
  while (!card.done()) loop.turn();
  phone.platform.share_png(to_base64(*card.take()), "Zorvane - Room AB23CD45");
}

}  // namespace

GalleryPages offer_pages() {
  return {page("offers_consent", [](const GallerySet&, Phone& phone) { phone.ads.refresh_consent(); }),
          page("offers_ad", [](const GallerySet&, Phone& phone) { phone.ads.show_rewarded("x"); }),
          page("offers_share", share_result)};
}

}  // namespace zrv
