// Rewards, sharing, measurement and the advertisements between matches, wired to the player and kept in step
// with online play. Made once, by whoever runs the program.
#pragma once

#include <string>
#include <string_view>

#include "client/offers/interstitial_gate.h"
#include "client/offers/measurement_client.h"
#include "client/offers/optional_flows.h"
#include "net/client_config.h"

namespace zrv {

class Offers {
 public:
  struct Parts {
    Player& player;
    const ZrvContracts& contracts;
    ZrvAds* ads;  // null where there are none
    ClientConfig settings;
  };
  // All of it outlives this.
  Offers(const Services& services, const Parts& parts);
  ~Offers();

  ZrvMeasurementClient measurement;
  ZrvOptionalFlows flows;
  ZrvInterstitialGate interstitials;

  // Where the player is in online play.
  struct Place {
    const OnlineResult* result = nullptr;  // of the results that are shown; null elsewhere
    bool room = false;
    std::string_view input_type;
  };
  // After every change of online play; does only what is new.
  void follow(const Place& place);
  // The player goes on from the results. Nobody waits for what may be shown.
  void leave_results();

  void suspend();
  void resume();

  // --- The player's choice to be measured. It belongs to his account on one backend.
  bool can_choose() const;
  // False when it could not be stored. Then "on" has not happened, and "off" holds for this run.
  bool choose_measurement(bool on);
  bool off_unsaved() const { return off_unsaved_; }
  // Whether what this player sends may carry the mark.
  bool dispatch_allowed(std::string_view player_id) const;

 private:
  void sync_choice();
  Task<> renew_config();

  const Services services_;
  const Parts parts_;
  std::string choice_scope_;
  bool off_unsaved_ = false;
  bool renewing_ = false;
  std::vector<Connection> connections_;
  Tasks tasks_;
};

}  // namespace zrv
