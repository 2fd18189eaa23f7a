#include "engine/resources/texture.h"

#include <gtest/gtest.h>

namespace zrv {
namespace {

Image two_pixels(Color first, Color second) {
  Image image(2, 1, 3);
  image.set_color(0, 0, first);
  image.set_color(1, 0, second);
  return image;
}

TEST(TextureOfAFile, HasItsPixelsAgainAfterTheyWereDropped) {
  const Image written = two_pixels({1.0f, 0.0f, 0.0f}, {0.0f, 0.4f, 1.0f});
  const TexturePtr texture = Texture::read(encode_png(written), {});
  ASSERT_TRUE(texture);
  texture->drop_pixels();
  EXPECT_EQ(texture->image().pixels, written.pixels);
  Texture painted(written, {});
  painted.drop_pixels();
  EXPECT_EQ(painted.image().pixels, written.pixels) << "there is no file to read them from";
}

TEST(KnownPictures, AreOneTextureForEqualFiles) {
  KnownPictures pictures;
  const auto file = encode_png(two_pixels({1.0f, 0.0f, 0.0f}, {}));
  const TexturePtr first = pictures.read(file, "first");
  EXPECT_EQ(pictures.read(file, "second"), first);
  EXPECT_NE(pictures.read(encode_png(two_pixels({0.0f, 1.0f, 0.0f}, {})), "other"), first);
  EXPECT_FALSE(pictures.read(std::span(file).first(20), "damaged"));
}

TEST(TextureOfAFile, TakesOneByteForGreyPixels) {
  const TexturePtr grey = Texture::read(encode_png(two_pixels({}, {0.2f, 0.2f, 0.2f})), {});
  ASSERT_EQ(grey->image().channels, 1);
  EXPECT_EQ(grey->image().pixels, (std::vector<std::uint8_t>{255, 51}));
}

}  // namespace
}  // namespace zrv
