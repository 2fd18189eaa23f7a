// What the player lets advertisements do, as the ad network last told it. What can't be trusted forbids them.
#pragma once

#include <string>

namespace zrv {

struct ConsentSnapshot {
  bool can_request_ads = false;
  bool privacy_options_required = false;  // the player must find a way to them
  bool analytics_allowed = false;
  std::string error_code = "disabled";  // empty: none
  bool refresh_in_flight = false;

  bool operator==(const ConsentSnapshot&) const = default;
};

class ZrvConsentState {
 public:
  void reset() { stored_ = {}; }
  // False while the last question runs. After true the caller asks the network.
  bool begin_refresh();
  // The network's answer. True when it was sound and told of no error.
  bool apply_native(const std::string& payload);
  ConsentSnapshot snapshot() const;

 private:
  ConsentSnapshot stored_;
};

}  // namespace zrv
