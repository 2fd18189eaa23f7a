#include "client/people/avatar_from_photo.h"

#include <gtest/gtest.h>

#include "tests/base/temporary_folder.h"

namespace zrv {
namespace {

using namespace ZrvAvatarFromPhoto;

Image plain(int width, int height, const Color& color) {
  Image image(width, height, 3);
  for (int y = 0; y < height; ++y)
    for (int x = 0; x < width; ++x) image.set_color(x, y, color);
  return image;
}

void fill_rows(Image& image, double from, double to, const Color& color) {
  for (int y = static_cast<int>(from * image.height); y < static_cast<int>(to * image.height); ++y)
    for (int x = 0; x < image.width; ++x) image.set_color(x, y, color);
}

// Hair, face, chin and shirt from top to bottom.
Image portrait(const Color& hair, const Color& face, const Color& chin, const Color& shirt) {
  Image image = plain(200, 200, face);
  fill_rows(image, 0.0, 0.25, hair);
  fill_rows(image, 0.54, 0.7, chin);
  fill_rows(image, 0.7, 1.0, shirt);
  return image;
}

constexpr Color GREY = Color::hex(0x808080);

TEST(AvatarFromPhoto, AGreyPictureGivesAValidLook) {
  const Avatar look = analyze(plain(300, 200, GREY));
  EXPECT_EQ(look,
            (Avatar{"Male_Adult_17", "#8c6145", "#737373", "short", "none", "#808080", "#1f2a44", "none"}));
}

TEST(AvatarFromPhoto, ReadsEachPartOfThePhoto) {
  constexpr Color SKIN = Color::hex(0xcc9060), SHIRT = Color::hex(0x2040c0), DARK = Color::hex(0x140f0c);
  struct Case {
    const char* name;
    Image photo;
    const char* hair_style;
    const char* facial_hair;
  };
  const std::vector<Case> cases{
      {"afro", portrait(DARK, SKIN, SKIN, SHIRT), "afro", "none"},
      {"bald", portrait(SKIN.scaled(0.95f), SKIN, SKIN, SHIRT), "bald", "none"},
      {"goatee", portrait(GREY, SKIN, SKIN.scaled(0.75f), SHIRT), "short", "goatee"},
      {"beard", portrait(GREY, SKIN, DARK, SHIRT), "short", "beard"},
  };
  for (const Case& c : cases) {
    const Avatar look = analyze(c.photo);
    EXPECT_TRUE(ZrvRules::avatar_valid(look)) << c.name;
    EXPECT_EQ(look.skin, "#cc9060") << c.name;
    EXPECT_EQ(look.top, "#2040c0") << c.name;
    EXPECT_EQ(look.hair_style, c.hair_style) << c.name;
    EXPECT_EQ(look.facial_hair, c.facial_hair) << c.name;
  }
}

TEST(AvatarFromPhoto, DarkerSkinTakesLaterBodies) {
  struct Case {
    Color skin;
    const char* body;
  };
  const std::vector<Case> cases{{Color::hex(0xfff0e0), "Male_Adult_04"},
                                {Color::hex(0xa07860), "Male_Adult_12"},
                                {Color::hex(0x503020), "Female_Adult_01"},
                                {Color::hex(0x261408), "Female_Adult_04"}};
  for (const Case& c : cases) EXPECT_EQ(analyze(plain(64, 64, c.skin)).base, c.body);
}

TEST(AvatarFromPhoto, AnySizeIsFine) {
  for (const auto& [width, height] : {std::pair{1, 1}, {1, 900}, {900, 1}, {3000, 2000}})
    EXPECT_TRUE(ZrvRules::avatar_valid(analyze(plain(width, height, GREY)))) << width << " x " << height;
}

TEST(SavedLook, ComesBackWholeAndOnlyWhenSound) {
  const TemporaryFolder folder;
  Files files(folder.path());
  EXPECT_FALSE(load_saved(files));
  WornLook look(default_look());
  look.shoes = "#f2f2f2";
  look.pattern = "camo";
  ASSERT_TRUE(save(files, look));
  EXPECT_EQ(load_saved(files), look);
  EXPECT_EQ(files.read("avatar.json"),
            R"({"accessory":"none","base":"Male_Adult_04","bottom":"#1f2a44","facial_hair":"none",)"
            R"("hair":"#1b1b1b","hair_style":"fade","pattern":"camo","shoes":"#f2f2f2","skin":"#8d5524",)"
            R"("top":"#b3121b"})");

  WornLook broken = look;
  broken.bottom = "#1f2a4";
  EXPECT_FALSE(save(files, broken));
  EXPECT_EQ(load_saved(files), look) << "a refused look destroys the one before";
  for (const char* damaged : {"", "{", "[]", R"({"base":"Male_Adult_04"})"}) {
    files.write("avatar.json", damaged);
    EXPECT_FALSE(load_saved(files)) << damaged;
  }
}

}  // namespace
}  // namespace zrv
