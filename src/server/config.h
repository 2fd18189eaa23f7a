// What the operator's configuration file tells a dedicated server.
#pragma once

#include <optional>
#include <string>

#include "base/json_fwd.h"

namespace zrv {

struct ServerConfig {
  std::string content_hash;  // must be this build's
  std::string api_url;
  std::string api_ca_path;  // the backend's authority; empty: the platform's roots
  std::string server_id;
  std::string server_token_path;
  std::string key_path;
  std::string certificate_path;

  // Pooled servers get their matches from the backend, the others have this one.
  bool pooled = false;
  std::string match_id;
  std::string lease_id;
  bool bot_fill = false;

  std::string bind_address = "127.0.0.1";
  int port = 7777;
  // Announced to players: where they connect, and what the certificate is checked against.
  std::string hostname;
  std::string region;

  std::string outbox_path;  // empty: in the user's data folder
  std::string map;
  std::optional<std::string> bot_difficulty;
  std::string test_command_trace_path;
};

// Nothing when the value is no object or an entry has the wrong type.
std::optional<ServerConfig> parse_server_config(const Json& value);

}  // namespace zrv
