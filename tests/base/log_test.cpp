/*
 * Logs from four threads at once and checks that a LogCapture, alive for the whole test, receives
 * unbroken lines and keeps errors apart from diagnostics.
 */
#include "base/log.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <thread>

#include "base/json.h"

namespace zrv {
namespace {

TEST(Log, CaptureKeepsWholeLinesOfAllThreads) {
  const LogCapture log;
  std::vector<std::thread> threads;
  for (int i = 0; i < 4; ++i) {
    threads.emplace_back([] {
      for (int n = 0; n < 100; ++n) log_error("line");
    });
  }
  // After the joins all 400 calls are over, so the exact count below can't race.
  for (auto& thread : threads) thread.join();
  print_diagnostic({{"zrv_stage", "ready"}, {"text", "two\nlines"}});

  EXPECT_EQ(log.errors(), std::vector<std::string>(400, "line"));
  EXPECT_THAT(log.diagnostics(), testing::ElementsAre(R"({"zrv_stage":"ready","text":"two\nlines"})"));
}

}  // namespace
}  // namespace zrv
