/*
 * Reads the configuration record into a ServerConfig whose members start with their defaults.
 * Reader looks up one key at a time and remembers whether an entry was unusable. The verdict falls
 * once, after the last key, so a bad entry anywhere refuses the whole configuration.
 */
#include "server/config.h"

#include "base/json.h"

namespace zrv {

namespace {

class Reader {
 public:
  explicit Reader(const Json& record) : record_(record) {}

  void read(std::string_view key, std::string& out) { take(read_text(field(record_, key)), key, out); }
  // A key that is there with a null counts: it asks for the default.
  void read(std::string_view key, std::optional<std::string>& out) {
    // emplace() sets empty text first. A null then leaves it as it is, which tells "asked for the
    // default" from a missing key, where the option stays unset.
    if (record_.contains(key)) read(key, out.emplace());
  }
  void read(std::string_view key, bool& out) { take(read_bool(field(record_, key)), key, out); }
  void read(std::string_view key, int& out) { take(read_whole(field(record_, key), 0, 65535), key, out); }

  bool sound() const { return sound_; }

 private:
  // A missing or null entry keeps the default, anything else that can't be read spoils the record.
  // With "port", null leaves 7777, while 70000 lies beyond the range and refuses the
  // configuration.
  template <class Value, class Out>
  void take(const std::optional<Value>& value, std::string_view key, Out& out) {
    if (value) {
      out = static_cast<Out>(*value);
    } else if (!field(record_, key).is_null()) {
      sound_ = false;
    }
  }

  // Only a reference: the record must outlive the reader.
  const Json& record_;
  bool sound_ = true;
};

}  // namespace

std::optional<ServerConfig> parse_server_config(const Json& value) {
  if (!value.is_object()) return std::nullopt;
  ServerConfig config;
  Reader reader(value);
  reader.read("content_hash", config.content_hash);
  reader.read("api_url", config.api_url);
  reader.read("api_ca_path", config.api_ca_path);
  reader.read("server_id", config.server_id);
  reader.read("server_token_path", config.server_token_path);
  reader.read("key_path", config.key_path);
  reader.read("certificate_path", config.certificate_path);
  reader.read("pooled", config.pooled);
  reader.read("match_id", config.match_id);
  reader.read("lease_id", config.lease_id);
  reader.read("bot_fill", config.bot_fill);
  reader.read("bind_address", config.bind_address);
  reader.read("port", config.port);
  reader.read("hostname", config.hostname);
  reader.read("region", config.region);
  reader.read("outbox_path", config.outbox_path);
  reader.read("map", config.map);
  reader.read("bot_difficulty", config.bot_difficulty);
  reader.read("test_command_trace_path", config.test_command_trace_path);
  // Until here the config may be half filled from a bad record, so it must not be used before this
  // check.
  if (!reader.sound()) return std::nullopt;
  return config;
}

}  // namespace zrv
