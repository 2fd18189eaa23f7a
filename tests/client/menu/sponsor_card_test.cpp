#include "client/menu/sponsor_card.h"

#include <gtest/gtest.h>

#include "engine/sound/mixer.h"
#include "tests/client/sponsors.h"

namespace zrv {
namespace {

class SponsorCardTest : public testing::Test {
 protected:
  SponsorCardTest() {
    card.fill_parent();
    card.open_url = [this](const std::string& url) { opened.push_back(url); };
    screen.ui.layout();
  }
  void wait(double seconds) {
    screen.frame(0.0);
    screen.frame(seconds);
  }
  Button& link() { return *card.find<Button>("SponsorVisit"); }
  Vec2f on_link() { return link().screen_rect().centre(); }

  SponsoredServices services;
  Screen screen{{640, 120}};
  ZrvSponsorCard& card = screen.ui.add<ZrvSponsorCard>(services.all, ZrvSponsorCard::Variant::card, 0);
  std::vector<std::string> opened;
};

TEST_F(SponsorCardTest, ShowsOneBrandAfterTheOther) {
  const auto& brands = services.brands.all();
  ASSERT_GT(brands.size(), 1u);
  EXPECT_EQ(card.current(), &brands[0]);
  wait(4.1);
  EXPECT_EQ(card.current(), &brands[1]);
  EXPECT_EQ(card.find<Label>("SponsorName")->text(), brands[1].name);
  link().grab_focus();
  wait(4.1);
  EXPECT_EQ(card.current(), &brands[1]) << "somebody is about to press the link";
}

TEST_F(SponsorCardTest, OpensTheBrandThatWasPressed) {
  const std::string& url = services.brands.all()[0].url;
  screen.touch(0, on_link());
  wait(4.1);
  screen.touch(0, on_link(), false);
  EXPECT_EQ(opened, std::vector{url});
  opened.clear();
  screen.touch(0, on_link());
  screen.drag(0, {5.0f, 5.0f});
  screen.touch(0, {5.0f, 5.0f}, false);
  screen.touch(0, on_link());
  screen.ui.notice(WindowNotice::focus_lost);
  screen.touch(0, on_link(), false);
  EXPECT_TRUE(opened.empty());
}

TEST(SponsorCard, SaysThatASponsorHasNoWebsite) {
  TestServices services;
  ASSERT_EQ(services.brands.all().at(0).url, "");
  Screen screen;
  const auto& link = *screen.ui.add<ZrvSponsorCard>(services.all, ZrvSponsorCard::Variant::card, 0)
                          .find<Button>("SponsorVisit");
  EXPECT_TRUE(link.shown() && link.disabled());
  EXPECT_EQ(link.notes.disabled_reason, "This sponsor has no website.");
}

TEST(SponsorCard, IsHiddenWithoutSponsors) {
  TestServices services;
  services.brands = BrandCatalogue(services.files, {.brox_demo = true});
  Screen screen;
  EXPECT_FALSE(screen.ui.add<ZrvSponsorCard>(services.all).shown());
}

}  // namespace
}  // namespace zrv
