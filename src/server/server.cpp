#include "server/server.h"

#include "base/files.h"
#include "base/text.h"
#include "net/tls_context.h"

namespace zrv {

namespace {

// Only plain characters: the id names a folder and stands in request paths.
bool sound_server_id(std::string_view id) {
  return !id.empty() && id != "." && id != ".." && id.find_first_of("/\\?#% ") == std::string_view::npos;
}

}  // namespace

ZrvServer::ZrvServer(const ServerServices& services)
    : loop_(services.loop),
      contracts_(services.contracts),
      content_(services.content),
      artifacts_(services.features.debug ? services.artifacts : std::filesystem::path()),
      network_(loop_.clock()),
      api_(loop_, contracts_, services.features) {
  api_.request_timeout_seconds = 2.0;
  // Commands that are there count for the tick that is due, and what it sends leaves at once.
  connections_.push_back(loop_.input.connect([this] { network_.poll(); }));
  connections_.push_back(loop_.tick.connect([this] { tick(); }));
  connections_.push_back(loop_.frame.connect([this](double) { let_out(); }));
  connections_.push_back(
      network_.connected.connect([this](PeerId peer) { peers_[peer].connected_at = now_ms(); }));
  connections_.push_back(network_.disconnected.connect([this](PeerId peer) { forget_peer(peer); }));
  network_.take_text = [this](PeerId peer, std::string_view text) { return take_command(peer, text); };
  connections_.push_back(
      network_.received.connect([this](PeerId peer, const Json& message) { receive(peer, message); }));
}

Result<> ZrvServer::start(const ServerConfig& config) {
  const std::string& identity = contracts_.build_identity_hash();
  if (identity.empty() || config.content_hash != identity) return Failure{"invalid_data"};
  if (!api_.configure(config.api_url)) return Failure{"invalid_parameter"};
  if (!config.api_ca_path.empty()) {
    api_.trusted_ca = read_file(config.api_ca_path).value_or("");
    if (api_.trusted_ca.empty() || !make_client_context(api_.trusted_ca)) return Failure{"cannot_open"};
  }
  const std::string key = read_file(config.key_path).value_or("");
  const std::string certificate = read_file(config.certificate_path).value_or("");
  if (!make_server_context(key, certificate)) return Failure{"cannot_open"};
  config_ = config;
  server_token_ = trimmed(read_file(config.server_token_path).value_or(""));
  const bool has_match = config.pooled || (!config.match_id.empty() && !config.lease_id.empty());
  if (server_token_.empty() || !sound_server_id(config.server_id) || !has_match)
    return Failure{"invalid_parameter"};
  if (const auto listening = network_.listen(config.port, key, certificate, config.bind_address); !listening)
    return listening;

  outbox_.emplace(contracts_, config.outbox_path.empty()
                                  ? user_data_folder() / "result-outbox" / config.server_id
                                  : std::filesystem::path(config.outbox_path));
  recovery_fenced_ = outbox_->has_pending();
  replace_match();
  match_->world.set_map(content_.maps.resolve(config.map));
  if (!config.pooled) {
    match_->id = match_->world.match_id = config.match_id;
    lease_id_ = config.lease_id;
    match_->bot_fill = config.bot_fill;
    registered_ = true;
    lease_deadline_ms_ = now_ms() + MAX_LEASE_MS;
  }
  command_trace_.start(config.test_command_trace_path, artifacts_);
  initialized_ = true;
  return {};
}

void ZrvServer::replace_match() {
  ++epoch_;
  if (match_) loop_.free_later(std::move(match_));
  match_ = std::make_unique<RunningMatch>(content_);
  match_->connections = {
      match_->world.finished.connect([this](const MatchResult& result) { record_result(result); }),
      match_->world.confirmed_event.connect([this](const ConfirmedEvent& event) {
        // A firefight must not crowd out what players have to know.
        constexpr std::size_t SHOT_ROOM = 8;
        if (event.as<ShotEvent>() && match_->confirmed_events.size() >= SHOT_ROOM) return;
        match_->confirmed_events.push_back(event);
      })};
}

}  // namespace zrv
