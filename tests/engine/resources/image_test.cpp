#include "engine/resources/image.h"

#include <cstdlib>

#include <gtest/gtest.h>
#include <webp/encode.h>

namespace zrv {
namespace {

Image two_by_two() {
  Image image(2, 2, 4);
  image.pixels = {255, 0, 0, 255, 0, 255, 0, 255, 0, 0, 255, 255, 10, 20, 30, 40};
  return image;
}

std::vector<std::uint8_t> encode_webp(const Image& image) {
  std::uint8_t* made = nullptr;
  const std::size_t size =
      WebPEncodeLosslessRGBA(image.pixels.data(), image.width, image.height, image.width * 4, &made);
  const std::vector<std::uint8_t> file(made, made + size);
  WebPFree(made);
  return file;
}

TEST(Image, ColorsComeBackFromEveryKind) {
  for (const int channels : {1, 3, 4}) {
    Image image(3, 2, channels);
    image.set_color(2, 1, {0.4f, 2.0f, -1.0f, 0.2f});
    const Color read = image.color(2, 1);
    EXPECT_NEAR(read.r, 0.4f, 0.002f);
    EXPECT_NEAR(read.g, channels == 1 ? 0.4f : 1.0f, 0.002f);
    EXPECT_NEAR(read.a, channels == 4 ? 0.2f : 1.0f, 0.002f);
    EXPECT_EQ(image.color(1, 1).r, 0.0f);
  }
}

TEST(Image, ReadsBackWhatEncodersWrite) {
  const Image image = two_by_two();
  const struct {
    const char* name;
    std::vector<std::uint8_t> file;
  } cases[] = {{"PNG", encode_png(image)}, {"WebP", encode_webp(image)}};
  for (const auto& [name, file] : cases) {
    const std::optional<Image> read = decode_image(file);
    ASSERT_TRUE(read) << name;
    EXPECT_EQ(read->channels, 4) << name;
    EXPECT_EQ(read->pixels, image.pixels) << name;
    EXPECT_EQ(decode_image(file, 3).value_or(Image()).pixels.size(), 12u) << name;
    EXPECT_EQ(decode_image(file, 1).value_or(Image()).pixels.size(), 4u) << name;
    EXPECT_FALSE(decode_image(file, 0, 1)) << name << ", too large";
    EXPECT_FALSE(decode_image(std::span(file).first(file.size() / 2))) << name << ", cut off";
  }
}

}  // namespace
}  // namespace zrv
