#include <algorithm>
#include <cmath>

#include "client/link/online_client.h"
#include "net/messages.h"

namespace zrv {

namespace {

// A turn in one tick that a runner's place tells a few centimetres later.
constexpr double NOTICEABLE_TURN = 0.03;

// Whether the server would notice that the command is missing: it goes on with the one before.
bool brings_news(const Command& command, const Command& before) {
  Command same = command;
  same.tick = before.tick;
  same.view_tick = before.view_tick;
  same.sequence = before.sequence;
  same.pitch = before.pitch;
  const bool runs = command.move_x != 0.0 || command.move_y != 0.0;
  if (!runs || std::abs(wrap_angle(command.yaw - before.yaw)) < NOTICEABLE_TURN) same.yaw = before.yaw;
  return same != before || command.jump || command.reload || command.interact;
}

}  // namespace

bool ZrvOnlineClient::send_command(const Command& command, std::int64_t view_tick) {
  CommandAttempt attempt{.sequence = command.sequence,
                         .move_x = command.move_x,
                         .move_y = command.move_y,
                         .clock_tick = clock_.server_tick,
                         .snapshot_tick = latest_tick_,
                         .rtt_ms = clock_.rtt_ms,
                         .at_ms = now_ms()};
  const std::string_view refusal = try_send(command, view_tick, attempt);
  attempt.sent = refusal.empty();
  attempt.reason = attempt.sent ? "sent" : refusal;
  trace_.count_command(attempt.reason);
  if (features_.debug) command_attempted.emit(attempt);
  return attempt.sent;
}

std::string_view ZrvOnlineClient::try_send(const Command& command, std::int64_t view_tick,
                                           CommandAttempt& attempt) {
  if (closed() || actor_id_ == 0 || last_snapshot_ms_ == 0) return "not_ready";
  if (!secured() || !clock_.ready) return "clock_not_ready";
  attempt.clock_age_ms = attempt.at_ms - clock_.received_ms;
  constexpr auto MAX_AGE_MS = static_cast<std::int64_t>(ZrvCommandClock::MAX_SNAPSHOT_AGE_MS);
  if (attempt.at_ms - last_snapshot_ms_ > MAX_AGE_MS) return "snapshot_silence";
  if (attempt.clock_age_ms > MAX_AGE_MS) return "clock_window";
  Command stamped = command;
  stamped.tick = stamped.view_tick = 0;
  if (!ZrvRules::valid_command(stamped, 0, -1)) return "invalid_command";
  const double arrival = clock_.arrival(attempt.at_ms);
  const std::int64_t tick = pace_.next(arrival);
  if (tick < 0) return "clock_window";
  attempt.scheduled_tick = tick;
  // When the server has left out ticks, those for its old time would hold up all others until then.
  std::erase_if(outgoing_, [&](const Outgoing& waiting) { return waiting.tick >= tick; });

  stamped.tick = tick;
  stamped.view_tick =
      std::clamp<std::int64_t>(view_tick < 0 ? latest_tick_ : view_tick, 0, std::min(latest_tick_, tick));
  outgoing_.push_back({messages::command(stamped), tick, brings_news(stamped, last_command_)});
  if (!send_commands(arrival)) return "transport";
  last_command_ = stamped;
  return "";
}

// Sends the waiting commands whose time has come. A single slow frame tells nothing of the next one.
bool ZrvOnlineClient::send_commands(double arrival) {
  const double frame_s = std::min(frame_s_, frame_before_s_);
  bool sent = true;
  for (; !outgoing_.empty() && CommandPace::due(outgoing_.front().tick, arrival, frame_s);
       outgoing_.pop_front()) {
    repeat_command();
    Outgoing& next = outgoing_.front();
    sent = static_cast<bool>(network_.send(peer_, next.packet));
    if (!next.brings_news) continue;
    repeat_ = std::move(next.packet);
    repeat_after_frame_ = loop_.frames();
  }
  return sent;
}

void ZrvOnlineClient::repeat_command() {
  if (repeat_) (void)network_.send(peer_, *repeat_);
  repeat_.reset();
}

}  // namespace zrv
