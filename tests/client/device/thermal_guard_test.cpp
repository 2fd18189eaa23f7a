#include "client/device/thermal_guard.h"

#include <gtest/gtest.h>

#include <vector>

#include "client/device/platform.h"

namespace zrv {
namespace {

struct ThermalGuard : testing::Test {
  // One reading every two seconds.
  void feel(const std::vector<int>& readings) {
    for (const int reading : readings) {
      status = reading;
      clock.advance_ms(2000);
      guard.tick();
    }
  }
  void stay(int reading, int seconds) {
    feel(std::vector<int>(static_cast<std::size_t>(seconds / 2), reading));
  }

  ManualClock clock;
  std::optional<int> status;
  ZrvThermalGuard guard{clock, nullptr};

  void SetUp() override {
    guard.source = [this] { return status; };
    stay(6, 8);  // the first readings of a run mean nothing
    ASSERT_EQ(guard.level(), 0);
  }
};

TEST_F(ThermalGuard, RisesWhenTwoReadingsAgreeAndFallsWhenItStaysCool) {
  feel({0, 3});
  EXPECT_EQ(guard.level(), 0);
  feel({3});
  EXPECT_EQ(guard.level(), 3);
  EXPECT_EQ(guard.state_name(), "Hot");
  stay(1, 20);
  EXPECT_EQ(guard.level(), 3);
  feel({3});  // the wait begins anew
  stay(1, 20);
  EXPECT_EQ(guard.level(), 3);
  feel({1});
  EXPECT_EQ(guard.level(), 1);
  feel({3, 4, 3, -1});
  EXPECT_EQ(guard.level(), 1);
}

TEST_F(ThermalGuard, ClosesTheGameBeforeThePhoneDoes) {
  int started = 0, quits = 0;
  const Connection watch = guard.shutdown_started.connect([&](int seconds) { started += seconds; });
  guard.quit = [&] { ++quits; };
  stay(3, 180);
  EXPECT_EQ(guard.seconds_left(), -1);
  stay(3, 4);
  EXPECT_EQ(started, 60);
  EXPECT_EQ(guard.seconds_left(), 60);
  stay(0, 58);
  EXPECT_EQ(quits, 0);
  EXPECT_EQ(guard.seconds_left(), 2);
  stay(0, 10);
  EXPECT_EQ(quits, 1) << "once, also when it has cooled down meanwhile";
}

TEST_F(ThermalGuard, ACriticalLevelWaitsForNothing) {
  feel({4, 4});
  EXPECT_EQ(guard.seconds_left(), 60);
}

TEST(ThermalReadings, ComeFromTheSystemOrElseFromTheBattery) {
  const struct {
    double celsius;
    int level;
  } rows[] = {{-1, -1}, {20, 0}, {39, 1}, {41.9, 1}, {42, 2}, {45, 3}, {48.5, 4}};
  for (const auto& row : rows)
    EXPECT_EQ(ZrvThermalGuard::battery_status(row.celsius), row.level) << row.celsius;

  struct Phone : ZrvPlatform {
    bool has_native_method(std::string_view) const override { return true; }
    std::optional<int> get_thermal_status() override { return told; }
    std::optional<double> get_battery_temperature() override { return 46.0; }
    std::optional<int> told;
  } phone;
  ManualClock clock;
  ZrvThermalGuard guard(clock, &phone);
  const auto reading = [&] {
    clock.advance_ms(20000);
    guard.tick();
    return guard.raw();
  };
  EXPECT_EQ(reading(), 3);
  phone.told = 1;
  EXPECT_EQ(reading(), 1);
}

}  // namespace
}  // namespace zrv
