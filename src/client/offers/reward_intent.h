// A reward that the backend has reserved for a player.
#pragma once

#include <string>

#include "client/player/fields.h"

namespace zrv {

struct RewardIntent {
  std::string intent_id;
  std::string state;             // "Reserved", "Granted", "ReviewRequired" ...
  std::string offer_expires_at;  // until when the advertisement may be shown
  std::string custom_data;       // what the ad network tells the backend
  std::string support_reference;
};

inline RewardIntent read_reward_intent(const Json& record) {
  return {text_of(record, "intent_id"), text_of(record, "state"), text_of(record, "offer_expires_at"),
          text_of(record, "custom_data"), text_of(record, "support_reference")};
}

}  // namespace zrv
