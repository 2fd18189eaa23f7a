// A client's main loop in the test's own time, and an HTTP server that answers it as the test says.
#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <functional>
#include <string>
#include <vector>

#include "backend/http_server.h"
#include "base/clock.h"
#include "base/main_loop.h"
#include "base/task.h"

namespace zrv {

struct Line {
  Line(ManualClock& time, HttpServer::Handler answers)
      : loop(time), time_(time), answer_(std::move(answers)) {}

  std::string address() const { return "http://127.0.0.1:" + std::to_string(server_.port()); }

  void turn(std::int64_t ms = 10) {
    time_.advance_ms(ms);
    loop.turn();
    server_.poll(patience_ms);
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

  int count(const std::string& path) const {
    return static_cast<int>(
        std::ranges::count_if(calls, [&](const HttpCall& call) { return call.path == path; }));
  }

  std::vector<HttpCall> calls;
  MainLoop loop;
  std::int64_t patience_ms = 1;  // in real time, for each turn

 private:
  ManualClock& time_;
  HttpServer::Handler answer_;
  HttpServer server_{0, [this](const HttpCall& call) {
                       calls.push_back(call);
                       return answer_(call);
                     }};
};

}  // namespace zrv
