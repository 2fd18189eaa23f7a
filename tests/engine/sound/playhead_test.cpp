#include "engine/sound/playhead.h"

#include <gtest/gtest.h>

#include <cmath>

namespace zrv {
namespace {

constexpr int RATE = 8000, SECONDS = 5;

std::string in_bytes(std::uint32_t number, int count) {
  std::string bytes;
  for (int i = 0; i < count; ++i) bytes += static_cast<char>(number >> 8 * i & 0xff);
  return bytes;
}

// The same sound in memory and as a WAV file.
struct Pair {
  SoundPtr memory = std::make_shared<Sound>(), file;

  Pair() {
    memory->rate = RATE;
    std::string data;
    for (int i = 0; i < RATE * SECONDS; ++i) {
      const float value = 0.8f * std::sin(0.1f + 0.01f * static_cast<float>(i));
      memory->samples.emplace_back(value);
      data += in_bytes(static_cast<std::uint32_t>(std::lround(value * 32768.0f)), 2);
    }
    file = decode_sound("RIFF" + in_bytes(36 + static_cast<std::uint32_t>(data.size()), 4) + "WAVEfmt " +
                        in_bytes(16, 4) + in_bytes(1, 2) + in_bytes(1, 2) + in_bytes(RATE, 4) +
                        in_bytes(2 * RATE, 4) + in_bytes(2, 2) + in_bytes(16, 2) + "data" +
                        in_bytes(static_cast<std::uint32_t>(data.size()), 4) + data);
  }
};

TEST(Playhead, HearsALongSoundFromItsFileAsFromMemory) {
  const Pair sounds;
  ASSERT_TRUE(sounds.file->samples.empty()) << "long sounds are not kept decoded";
  ASSERT_EQ(sounds.file->frames(), sounds.memory->frames());
  for (const bool loops : {false, true}) {
    sounds.memory->loops = sounds.file->loops = loops;
    Playhead memory(sounds.memory, 1.5), file(sounds.file, 1.5);
    std::vector<float> wanted(600), got(600);
    for (int i = 0; i < 300; ++i) {
      const double speed = i % 2 ? 0.37 : 1.21;
      memory.read(speed, wanted);
      file.read(speed, got);
      for (std::size_t k = 0; k < got.size(); ++k) ASSERT_NEAR(got[k], wanted[k], 1e-3f) << i << " " << k;
      if (i % 100 != 99) continue;
      memory.pass(777.7);
      file.pass(777.7);
    }
    EXPECT_EQ(file.over(), !loops);
    EXPECT_NEAR(file.seconds(), memory.seconds(), 1e-9);
  }
}

}  // namespace
}  // namespace zrv
