#include "base/log.h"
#include "server/server.h"

namespace zrv {

namespace {

constexpr std::int64_t FAREWELL_MS = 1000;  // for the last snapshot to arrive before players are let go
constexpr int MAX_RECOVERY_LINES = 16;

Json submission(const ZrvContracts& contracts, const MatchResult& result) {
  const Json record = result_record(result);
  Json wire = Json::object();
  for (const auto& [key, value] : record.items())
    if (contracts.has_field("ResultSubmission", key)) wire[key] = value;
  return wire;
}

}  // namespace

void ZrvServer::record_result(const MatchResult& result) {
  if (match_->result_enqueued) return;
  if (match_->terminal_sent_ms < 0) match_->terminal_sent_ms = now_ms();
  broadcast(messages::snapshot(match_->world.snapshot(match_->last_snapshot_tick), true),
            "Terminal snapshot transport failed");
  Json wire = submission(contracts_, result);
  wire["match_id"] = match_->id;
  wire["content_hash"] = config_.content_hash;
  match_->result_enqueued = outbox_->enqueue(wire);
  if (!match_->result_enqueued) print_diagnostic({{"result_pending", "durable_write_failed"}});
}

bool ZrvServer::result_released(std::int64_t now_ms) const {
  return match_->result_acknowledged && match_->terminal_sent_ms >= 0 &&
         now_ms - match_->terminal_sent_ms >= FAREWELL_MS;
}

Task<> ZrvServer::maintain_match() {
  const int epoch = epoch_;
  match_->maintenance.begin(now_ms());
  co_await report_expired_seats();
  if (epoch != epoch_) co_return;
  if (match_->world.phase == Phase::finishing && !match_->result_enqueued)
    record_result(MatchResult(*match_->world.result));
  if (match_->result_enqueued && !match_->result_acknowledged) {
    const DeliveryReport report = co_await outbox_->flush(api_, server_token_);
    if (epoch != epoch_) co_return;
    if (report.conflicts > 0 && !std::exchange(match_->result_disputed, true))
      print_diagnostic({{"result_pending", "conflict"}});
    // A disputed result stays gone when operators clear it away. Any other that vanishes before its delivery
    // is written again.
    match_->result_enqueued = !report.settled() || report.acknowledged > 0 || match_->result_disputed;
    match_->result_acknowledged = match_->result_enqueued && report.settled();
  }
  match_->maintenance.pending = false;
}

Task<> ZrvServer::report_expired_seats() {
  const int epoch = epoch_;
  const std::map<std::string, int> expired = match_->pending_expirations;
  for (const auto& [player_id, actor_id] : expired) {
    ApiRequest request{.path = "/internal/matches/" + match_->id + "/seats/expire",
                       .method = "POST",
                       .body = {{"lease_id", lease_id_}, {"player_id", player_id}, {"actor_id", actor_id}},
                       .server_token = server_token_};
    const ApiResponse response = co_await api_.send_request(std::move(request));
    if (epoch != epoch_) co_return;
    if (response.ok) match_->pending_expirations.erase(player_id);
  }
}

Task<> ZrvServer::recover_results() {
  const DeliveryReport report = co_await outbox_->flush(api_, server_token_);
  recovery_fenced_ = outbox_->has_pending() || !report.settled();
  if (recovery_log_count_++ >= MAX_RECOVERY_LINES) co_return;
  print_diagnostic({{"zrv_stage", "result_outbox_recovery"},
                    {"acknowledged", report.acknowledged},
                    {"pending", report.pending},
                    {"conflicts", report.conflicts},
                    {"intake_fenced", recovery_fenced_}});
}

}  // namespace zrv
