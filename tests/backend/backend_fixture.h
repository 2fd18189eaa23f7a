// A backend at a fixed date, and who asks it.
#pragma once

#include <gtest/gtest.h>

#include "tests/backend/local_backend.h"

namespace zrv {

// The wish for a public match.
inline Json quick(const std::string& mode = "turf") {
  return {{"region", "beta"}, {"input_type", "Touch"}, {"mode", mode}, {"map", "block"}};
}

struct BackendTest : testing::Test, LocalBackend {
  BackendTest() { clock.set_unix_seconds(1'800'000'000); }
  const Caller nobody = caller("");
  const Caller server = caller(SERVER_TOKEN);
};

}  // namespace zrv
