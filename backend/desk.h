// What the request handlers work with and answer.
#pragma once

#include <algorithm>
#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "backend/records.h"
#include "base/clock.h"
#include "base/json.h"
#include "base/utc_time.h"

namespace zrv {

struct Content;

struct BackendOptions {
  std::string server_token;        // what dedicated servers show
  std::int64_t search_ms = 15000;  // how long a quick match waits for more players
  std::int64_t access_seconds = 3600;
  bool demo = false;                          // runs the earned-only economy
  bool maintenance = false;                   // turns players away
  std::string address = "https://localhost";  // its own, for pages that players open
  std::string superadmin;                     // the mail address of whoever may try everything
  std::string ad_network_key;                 // signs what the ad network tells; empty: nobody is believed
  std::string page_origin;                    // of the browser build's page; others' may not call
};

struct Desk {
  // Clients of players who wait ask every two seconds. A match gets a server for those who search, and
  // whoever has gone would keep the others waiting there.
  static constexpr std::int64_t PRESENT_MS = 10000;
  static constexpr std::int64_t SEARCHING_MS = 5000;

  Records& records;
  const Clock& clock;
  const BackendOptions& options;
  const Content& content;
  const std::string& content_hash;
  const std::int64_t started_ms = now_ms();
  // When each player last asked for anything. It changes with every request, so it is never stored.
  std::map<std::string, std::int64_t, std::less<>> heard_ms = {};
  std::size_t matches = 0;  // planned so far

  std::int64_t now_ms() const { return static_cast<std::int64_t>(clock.unix_seconds() * 1000.0); }
  std::int64_t now_s() const { return now_ms() / 1000; }
  // `record` says when its player was last heard of. Nobody could be while the backend was away.
  bool is_present(const Json& record, std::int64_t within_ms = PRESENT_MS) const {
    return ms_since(record, "seen_ms") < within_ms;
  }
  bool has_heard_of(std::string_view player_id, std::int64_t within_ms) const {
    const auto heard = heard_ms.find(player_id);
    return now_ms() - (heard == heard_ms.end() ? started_ms : heard->second) < within_ms;
  }
  // Without the time before this backend was there.
  std::int64_t ms_since(const Json& record, std::string_view moment) const {
    return now_ms() - std::max(read_whole(field(record, moment), 0, INT64_MAX).value_or(0), started_ms);
  }
};

struct Request {
  std::vector<std::string> ids;  // what stood at each "*" of the path
  Json body;
  std::string raw_body;
  std::map<std::string, std::string, std::less<>> query;
  std::string key;
  std::string player_id;  // empty for servers and before signing in
  bool measured = false;  // the player agrees to optional measurement
};

struct Reply {
  int status = 200;
  Json body = Json::object();
};

inline Reply refuse(int status, std::string_view code) {
  return {status, {{"code", code}}};
}

}  // namespace zrv
