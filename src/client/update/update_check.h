// Asks the download site once a run whether there is a newer build.
#pragma once

#include <functional>
#include <string>

#include "base/json.h"
#include "base/promise.h"
#include "base/signal.h"
#include "base/task.h"
#include "net/http.h"

namespace zrv {

class ZrvVersion;

class ZrvUpdateCheck {
 public:
  using Send = std::function<Future<HttpResponse>(HttpRequest)>;

  // `send` is the HTTP client's.
  ZrvUpdateCheck(Send send, const ZrvVersion& running) : send_(std::move(send)), running_version_(running) {}

  // Done when an answer has come, or none will. Asks again only when it is forced to.
  Task<> check(bool force = false);
  // Whether a newer build is known, each time a question has ended.
  Signal<bool> checked;

  bool fetched() const { return fetched_; }  // the last question was answered
  // Of the last answer; a failure leaves them as they are.
  bool available() const { return available_; }
  const std::string& latest_version() const { return latest_version_; }  // short enough for a button
  const Json& manifest() const { return manifest_; }

 private:
  Task<> fetch();
  void apply(Json manifest);

  Send send_;
  const ZrvVersion& running_version_;
  bool running_ = false;
  bool done_ = false;
  bool fetched_ = false;
  bool available_ = false;
  std::string latest_version_;
  Json manifest_;
  Tasks tasks_;  // a question outlives the screen that asked it
};

}  // namespace zrv
