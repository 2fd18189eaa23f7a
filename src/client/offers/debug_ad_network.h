// The far end of DebugAds: tells the backend of watched advertisements, as the ad network's servers do, until
// it has heard of them.
#pragma once

#include <string>

#include "base/signal.h"
#include "base/task.h"
#include "net/http.h"

namespace zrv {

class DebugAds;
class MainLoop;
struct ClientConfig;

class DebugAdNetwork {
 public:
  // Both outlive it. Without a readable key nothing is told.
  DebugAdNetwork(MainLoop& loop, DebugAds& ads, const ClientConfig& config);

 private:
  Task<> run();
  HttpRequest message(const std::string& custom_data) const;

  MainLoop& loop_;
  DebugAds& ads_;
  const std::string address_;
  const std::string authority_;
  const std::string key_;
  HttpClient http_;
  Connection polls_;
  Tasks tasks_;
};

}  // namespace zrv
