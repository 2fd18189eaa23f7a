/*
 * Passes a move-only value and a failure code through two nested functions, the way callers hand a
 * Result on.
 */
#include "base/result.h"

#include <gtest/gtest.h>

#include <memory>
#include <string>

namespace zrv {
namespace {

Result<std::unique_ptr<std::string>> make(bool works) {
  if (!works) return Failure{"busy"};
  return std::make_unique<std::string>("made");
}

Result<> use(bool works) {
  auto made = make(works);
  if (!made) return Failure{made.code()};
  // A unique_ptr can't be copied, so the Result is turned into an rvalue and the pointer moved out
  // of it.
  const std::unique_ptr<std::string> owned = *std::move(made);
  EXPECT_EQ(*owned, "made");
  return {};
}

TEST(Result, CarriesAValueOrPassesTheCodeOn) {
  EXPECT_TRUE(use(true));
  EXPECT_EQ(use(true).code(), "");
  EXPECT_FALSE(use(false));
  EXPECT_EQ(use(false).code(), "busy");
}

}  // namespace
}  // namespace zrv
