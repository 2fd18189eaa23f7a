// A backend client whose backend answers as the test says.
#pragma once

#include <deque>
#include <functional>
#include <string>

#include "net/api_client.h"
#include "tests/backend/line.h"
#include "tests/backend/local_backend.h"

namespace zrv {

inline constexpr const char* PLAYER = "0f8fad5b-d9cb-469f-a165-70867728950e";
inline constexpr const char* OTHER_PLAYER = "7c9e6679-7425-40de-944b-e07fc1f90ae7";

inline Json session_of(const std::string& player, const std::string& access, const std::string& refresh) {
  return {{"player_id", player},
          {"access_token", access},
          {"refresh_token", refresh},
          {"play_session_id", player}};
}

struct OwnTime {
  ManualClock clock;
};

struct ApiTest : testing::Test, OwnTime, Line {
  explicit ApiTest(const Features& features = {.debug = true})
      : Line(clock, [this](const HttpCall& call) { return answer(call); }), api(loop, contracts(), features) {
    EXPECT_TRUE(api.configure(address()));
  }

  // Answers in their order, then `otherwise`.
  HttpAnswer answer(const HttpCall& call) {
    if (answers.empty()) return otherwise(call);
    HttpAnswer next = answers.front();
    answers.pop_front();
    return next;
  }
  ApiResponse ask(ApiRequest request) { return finish(api.send_request(std::move(request))); }

  std::deque<HttpAnswer> answers;
  std::function<HttpAnswer(const HttpCall&)> otherwise = [](const HttpCall&) {
    return HttpAnswer{200, "{}"};
  };
  ZrvApiClient api;
};

}  // namespace zrv
