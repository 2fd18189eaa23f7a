#include "tools/match/runner.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cstdlib>

#include "base/resources.h"

namespace zrv {
namespace {

std::string stream_of(ZrvMatch& match) {
  char* text = nullptr;
  std::size_t size = 0;
  std::FILE* const out = open_memstream(&text, &size);
  stream_match(match, out);
  std::fclose(out);
  const std::string all(text, size);
  std::free(text);
  return all;
}

// Twenty snapshots a second leave out every third tick, but never the one on which the match ends.
TEST(MatchRunner, StreamsHoldTheLastSnapshot) {
  const Resources resources = shipped_resources();
  const Content content(resources);
  for (int ticks = 1; ticks <= 3; ++ticks) {
    const auto match = make_bot_match(content, {.mode = Mode::tdm}, 0);
    match->active_ticks = ZrvModes::duration_ticks(match->mode) - ticks;
    EXPECT_THAT(stream_of(*match), testing::HasSubstr(R"("phase":"finishing")")) << ticks;
  }
}

}  // namespace
}  // namespace zrv
