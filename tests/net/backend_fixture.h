// A backend client in a time of its own, and a backend that answers as the test says.
#pragma once

#include <gtest/gtest.h>

#include <deque>
#include <functional>
#include <string>
#include <vector>

#include "backend/http_server.h"
#include "base/resources.h"
#include "net/api_client.h"
#include "sim/wire/contracts.h"

namespace zrv {

inline const ZrvContracts& contracts() {
  static const ZrvContracts made(shipped_resources());
  return made;
}

inline constexpr const char* PLAYER = "0f8fad5b-d9cb-469f-a165-70867728950e";
inline constexpr const char* OTHER_PLAYER = "7c9e6679-7425-40de-944b-e07fc1f90ae7";

inline Json session_of(const std::string& player, const std::string& access, const std::string& refresh) {
  return {{"player_id", player},
          {"access_token", access},
          {"refresh_token", refresh},
          {"play_session_id", player}};
}

class ApiTest : public testing::Test {
 protected:
  explicit ApiTest(const Features& features = {.debug = true}) : api(loop, contracts(), features) {
    EXPECT_TRUE(api.configure(address()));
  }

  std::string address() const { return "http://127.0.0.1:" + std::to_string(server.port()); }

  // Answers in their order, then `otherwise`.
  HttpAnswer answer(const HttpCall& call) {
    calls.push_back(call);
    if (answers.empty()) return otherwise(call);
    HttpAnswer next = answers.front();
    answers.pop_front();
    return next;
  }

  void turn(std::int64_t ms = 10) {
    clock.advance_ms(ms);
    loop.turn();
    server.poll(1);
  }
  bool run_until(const std::function<bool()>& done, int turns = 1000) {
    for (int i = 0; i < turns && !done(); ++i) turn();
    return done();
  }
  template <class T>
  T finish(Task<T> task) {
    EXPECT_TRUE(run_until([&] { return task.done(); }));
    return task.take();
  }
  ApiResponse ask(ApiRequest request) { return finish(api.send_request(std::move(request))); }

  ManualClock clock;
  MainLoop loop{clock};
  std::deque<HttpAnswer> answers;
  std::function<HttpAnswer(const HttpCall&)> otherwise = [](const HttpCall&) {
    return HttpAnswer{200, "{}"};
  };
  std::vector<HttpCall> calls;
  HttpServer server{0, [this](const HttpCall& call) { return answer(call); }};
  ZrvApiClient api;
};

}  // namespace zrv
