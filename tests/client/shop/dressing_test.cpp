// The avatar creator and the nameplate locker.
#include <cstdlib>
#include <filesystem>

#include <gtest/gtest.h>

#include "client/people/avatar_from_photo.h"
#include "client/shop/cosmetics/avatar_creator.h"
#include "client/shop/cosmetics/locker_view.h"
#include "client/shop/cosmetics/photo.h"
#include "tests/client/shop/shop_fixture.h"

namespace zrv {
namespace {

struct AvatarCreatorTest : ShopTest {
  ZrvAvatarCreator& creator() { return *screen.ui.find<ZrvAvatarCreator>("AvatarCreator"); }
  std::string chosen(const char* row) {
    for (const Button* button : screen.ui.find<Control>(row)->all<Button>())
      if (button->on()) return button->text();
    return "";
  }
};

TEST_F(AvatarCreatorTest, MakesSomebodyOfOnesOwn) {
  device.files.write("avatar.json", "{\"base\":\"nobody\"}");
  open("avatar_creator");
  EXPECT_EQ(chosen("Row_Body"), "Brick");
  EXPECT_EQ(chosen("Row_Hair"), "Fade");
  EXPECT_EQ(chosen("Row_Face"), "Clean");
  press("Choose_Female_Adult_01");
  press("Choose_dreads_long");
  press("Swatch_#2d1b12");
  const Avatar made = creator().look();
  EXPECT_EQ(made.base, "Female_Adult_01");
  EXPECT_EQ(made.skin, "#2d1b12");
  press("Action_Back");
  EXPECT_EQ(title(), "HOME");
  EXPECT_FALSE(ZrvAvatarFromPhoto::load_saved(device.files)) << "he went back";

  open("avatar_creator");
  for (int i = 0; i < 20; ++i) {
    button("Action_Randomize").activate();
    button("Action_Randomize").activate();
    EXPECT_TRUE(ZrvRules::avatar_valid(creator().look()));
    EXPECT_EQ(screen.ui.find<Control>("Rows")->controls().size(), 8u);
  }
  const Avatar rolled = creator().look();
  press("Action_Save look");
  EXPECT_EQ(Avatar(ZrvAvatarFromPhoto::load_saved(device.files).value()), rolled);
}

TEST_F(AvatarCreatorTest, ALookThatCannotBeSavedIsNotLostInSilence) {
  std::filesystem::create_directories(device.files.path("avatar.json"));  // as if the disk was full
  open("avatar_creator");
  press("Action_Randomize");
  const Avatar rolled = creator().look();
  press("Action_Save look");
  ASSERT_TRUE(text("Status").starts_with("This device is too full")) << text("Status");
  EXPECT_EQ(creator().look(), rolled);
}

TEST_F(AvatarCreatorTest, ScrollsInSightOnEveryPhone) {
  for (const Vec2i& size : {Vec2i(411, 850), Vec2i(850, 411)}) {
    screen.ui.show_on({.pixels = size, .handheld = true}, 1.0f);
    open("avatar_creator");
    const auto* rows = screen.ui.find<Control>("Rows")->above<Scroll>();
    EXPECT_GT(rows->size().y, 250.0f) << "only the ways out stand beside it";
    press("Action_Back");
  }
}

TEST_F(AvatarCreatorTest, KeepsTheFocusWhenItsWindowGetsLower) {
  open("avatar_creator");
  for (const Vec2i& size : {Vec2i(850, 411), Vec2i(1280, 720)}) {
    button("Action_Randomize").grab_focus();
    screen.ui.show_on({.pixels = size}, 1.0f);
    settle();
    EXPECT_TRUE(button("Action_Randomize").has_focus()) << size.x;
  }
}

TEST_F(AvatarCreatorTest, ALookMadeOfflineIsSentOnceThereIsAConnection) {
  open("avatar_creator");
  press("Action_Save look");
  EXPECT_EQ(count("/v1/profile/avatar"), 0);
  broken = "/v1/profile/avatar";
  answer_of_broken = {503, "{}"};
  open("account");
  for (int i = 0; i < 5; ++i) {
    clock.advance_ms(1000);
    settle();
  }
  broken.clear();
  services.clock.advance_ms(60000);
  finish(player->player->refresh_profile());
  settle();
  const Json stored = records.find("player", player->player->session_player_id());
  EXPECT_EQ(field(stored, "avatar"), ZrvRules::avatar_record(ZrvAvatarFromPhoto::default_look()));
  const int sent = count("/v1/profile/avatar");
  services.clock.advance_ms(60000);
  finish(player->player->refresh_profile());
  settle();
  EXPECT_EQ(count("/v1/profile/avatar"), sent) << "once it has arrived it is not sent again";
}

TEST_F(ShopTest, WhatIsPutOnOfflineIsWornOnline) {
  const CatalogItem& skin = cheapest("weapon_skin");
  EXPECT_TRUE(finish(arrive(device)->store.buy_cosmetic(skin.id)).ok);
  open("cosmetics");
  screen.ui.find<Control>("Item_" + skin.id)->find<Button>("Equip")->activate();
  settle();
  EXPECT_EQ(text("Status"), "Equipped " + skin.name + ".");
  EXPECT_EQ(count("/v1/profile/cosmetics/equip"), 0);
  finish(player->flow.boot(make_uuid()));
  settle();
  EXPECT_EQ(field(profile_of(*player)["equipped"], skin.slot), skin.id);
}

// A desktop whose file dialogue answers what the test wants.
struct PhotoTest : AvatarCreatorTest {
  PhotoTest() {
    std::filesystem::create_directories(programs);
    setenv("PATH", programs.c_str(), 1);
  }
  ~PhotoTest() override { setenv("PATH", path.c_str(), 1); }
  void answer(const std::string& file) {
    const std::string program = programs + "/zenity";
    write_file(program, "#!/bin/sh\necho '" + file + "'\n");
    std::filesystem::permissions(program, std::filesystem::perms::owner_all);
  }
  // The dialogue is a process of its own.
  void pick() {
    button("Action_From photo").activate();
    const std::string before = text("Status");
    for (int i = 0; i < 200000 && text("Status") == before; ++i) screen.frame();
  }
  const std::string path = getenv("PATH");
  const std::string programs = device.files.path("programs").string();
};

TEST_F(PhotoTest, APhotoMakesALook) {
  Image face(40, 40, 3);
  for (int y = 0; y < 40; ++y)
    for (int x = 0; x < 40; ++x) face.set_color(x, y, y > 30 ? Color{0, 0, 1} : Color{0.8f, 0.6f, 0.45f});
  const auto png = encode_png(face);
  device.files.write("it's me.png", std::string(png.begin(), png.end()));
  device.files.write("text.png", "no picture");
  open("avatar_creator");
  press("Action_From photo");
  EXPECT_EQ(text("Status"), "This device has no photo picker.");

  answer(device.files.path("text.png").string());
  pick();
  EXPECT_EQ(text("Status"), "Couldn't read that photo. Try a JPG or PNG.");
  EXPECT_EQ(creator().look(), ZrvAvatarFromPhoto::default_look());

  std::filesystem::copy(device.files.path("it's me.png"), device.files.path("me.png"));
  answer(device.files.path("me.png").string());
  pick();
  EXPECT_TRUE(text("Status").starts_with("Look built from your photo")) << text("Status");
  EXPECT_EQ(creator().look().top, "#0000ff");
}

TEST(PhotoFileTest, PhotosAreTurnedUpright) {
  // Where the upper left and the upper right pixel of the upright picture are found in a stored one.
  const struct {
    int orientation;
    Vec2i left, right;
  } cases[] = {{1, {0, 0}, {1, 0}}, {2, {1, 0}, {0, 0}}, {3, {1, 2}, {0, 2}}, {4, {0, 2}, {1, 2}},
               {5, {0, 0}, {0, 2}}, {6, {0, 2}, {0, 0}}, {7, {1, 2}, {1, 0}}, {8, {1, 0}, {1, 2}}};
  Image stored(2, 3, 1);
  for (std::size_t i = 0; i < 6; ++i) stored.pixels[i] = static_cast<std::uint8_t>(i);
  for (const auto& c : cases) {
    const Image seen = upright(stored, c.orientation);
    EXPECT_EQ(*seen.at(0, 0), *stored.at(c.left.x, c.left.y)) << c.orientation;
    EXPECT_EQ(*seen.at(seen.width - 1, 0), *stored.at(c.right.x, c.right.y)) << c.orientation;
  }
}

TEST(PhotoFileTest, ReadsHowAPhoneWasHeld) {
  std::vector<std::uint8_t> jpeg{0xff, 0xd8, 0xff, 0xe0, 0,   4,  1, 2, 0xff, 0xe1, 0, 34, 'E', 'x',  'i',
                                 'f',  0,    0,    'I',  'I', 42, 0, 8, 0,    0,    0, 1,  0,   0x12, 1,
                                 3,    0,    1,    0,    0,   0,  6, 0, 0,    0,    0, 0,  0,   0};
  EXPECT_EQ(photo_orientation(jpeg), 6);
  for (std::size_t size = 0; size < jpeg.size(); ++size)
    EXPECT_LE(photo_orientation(std::span(jpeg).first(size)), 6) << "a torn file is no danger";
  jpeg[26] = jpeg[27] = 0xff;  // more entries than there are
  EXPECT_EQ(photo_orientation(jpeg), 6);
  jpeg[36] = 9;
  EXPECT_EQ(photo_orientation(jpeg), 1);
}

// --- Nameplates

struct LockerTest : ShopTest {
  LockerTest() {
    finish(player->player->ensure_connected());
    Box& box = frame.shell("LOCKER");
    view = &box.add<ZrvLockerView>(kit, player->account);
    settle();
  }
  Control& card(const char* tag) { return *screen.ui.find<Control>(std::string("Item_") + tag); }
  Button& action(const char* tag) { return *card(tag).find<Button>("Action"); }
  void act(const char* tag) {
    EXPECT_TRUE(action(tag).activate()) << tag;
    settle();
  }
  template <class Change>
  void change(const Change& change) {
    Json record = records.find("player", player->player->session_player_id());
    change(record["profile"]);
    records.save("player", player->player->session_player_id(), record);
  }
  ZrvLockerView* view = nullptr;
};

TEST_F(LockerTest, ATagIsBoughtAfterAReviewAndWorn) {
  EXPECT_EQ(text("ConfirmedBalance"), "Confirmed balance · 1500 cosmetic credits · 0 XP");
  EXPECT_EQ(action("city_legend").text(), "Not enough credits");
  EXPECT_TRUE(action("city_legend").disabled());
  act("turf_runner");
  EXPECT_TRUE(button("Cancel").has_focus());
  EXPECT_TRUE(view->cancel_confirmation());
  EXPECT_FALSE(view->cancel_confirmation());
  EXPECT_EQ(count("/v1/profile/cosmetics/unlock"), 0);
  act("turf_runner");
  press("Confirm");
  EXPECT_EQ(text("OperationStatus"), "Ownership confirmed · Turf Runner");
  EXPECT_EQ(action("turf_runner").text(), "Equip");
  act("turf_runner");
  EXPECT_EQ(text("OperationStatus"), "Equipped Turf Runner");
  EXPECT_TRUE(action("turf_runner").disabled());
}

TEST_F(LockerTest, OnlyALostRequestMayBeRepeated) {
  for (int i = 0; i < 3; ++i) spoiled.push_back({"/v1/profile/cosmetics/unlock", {503, "{}"}});
  act("turf_runner");
  press("Confirm");
  for (int i = 0; i < 3; ++i) {
    clock.advance_ms(1000);
    settle();
  }
  EXPECT_EQ(text("OperationStatus"),
            "Request not confirmed. Retry safely; no local balance or ownership was changed.");
  EXPECT_EQ(button("Confirm").text(), "Retry purchase request");
  view->cancel_confirmation();
  EXPECT_EQ(action("turf_runner").text(), "Retry pending purchase");
  EXPECT_TRUE(action("block_regular").disabled());
  view->refresh();
  settle();
  EXPECT_EQ(action("turf_runner").text(), "Equip") << "the profile shows that it was done";
  EXPECT_EQ(profile_of(*player)["cosmetic_credits"], 0) << "paid once";
}

TEST_F(LockerTest, ARefusedRetryLeavesTheReviewOpen) {
  broken = "/v1/profile/cosmetics/unlock";
  answer_of_broken = {503, "{}"};
  act("turf_runner");
  press("Confirm");
  for (int i = 0; i < 3; ++i) {
    clock.advance_ms(1000);
    settle();
  }
  EXPECT_EQ(button("Confirm").text(), "Retry purchase request");
  answer_of_broken = {403, R"({"code":"not_allowed"})"};
  press("Confirm");
  EXPECT_EQ(text("OperationStatus"), "Cosmetic change was not confirmed. Refresh your profile and retry.");
  EXPECT_TRUE(screen.ui.find<Control>("PurchaseReview")->shown());
  EXPECT_TRUE(screen.ui.focused()) << "keys still work";
}

TEST_F(LockerTest, AnotherPlayerSeesNothingOfIt) {
  player->player->end_session();
  settle();
  EXPECT_EQ(text("ConfirmedBalance"), "Confirmed profile unavailable. Refresh before changing cosmetics.");
  for (const char* tag : {"block_regular", "turf_runner", "city_legend"}) EXPECT_TRUE(action(tag).disabled());
}

}  // namespace
}  // namespace zrv
