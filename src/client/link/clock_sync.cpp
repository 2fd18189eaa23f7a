#include "client/link/clock_sync.h"

#include <algorithm>
#include <cmath>
#include <span>
#include <utility>

#include "net/messages.h"
#include "sim/rules/command.h"
#include "sim/rules/constants.h"
#include "sim/rules/numbers.h"

namespace zrv {

namespace {

constexpr std::size_t MAX_SAMPLES = 8;
constexpr std::size_t MAX_OFFSETS = 16;
constexpr std::int64_t AT_ONCE_MS = 25;
constexpr double TICK_MS = 1000.0 / ZrvRules::HZ;
// How much of a new estimate counts, and from which difference on it is another line, to be believed at once.
constexpr double SMOOTHING = 0.1;
constexpr double NEW_LINE_MS = 50.0;
// A server that was busy for long leaves out ticks, so its time is another one. So many replies in a row that
// differ by so much tell it.
constexpr std::size_t JUMP_REPLIES = 3;
constexpr double JUMP_MS = 25.0;
// A reply tells the tick that has begun. The server writes it half a tick later, or just before the next one.
constexpr double BIAS_MS = 28.0;

// So many ticks before its own a command should arrive. The server refuses one that comes over two ticks
// early, counted from the tick that has begun; after a late one it has already gone on without it.
constexpr double MIN_EARLY = 0.3;
constexpr double BEST_EARLY = 0.95;
// So many ticks ahead it may be made, as a slow frame makes two. It then waits.
constexpr double MAX_AHEAD = 2.6;
// Farther ahead than that they are only when the server has left out ticks, and so refused the last ones.
constexpr double OTHER_TIME = 6.0;
// When all of so many commands could have been a tick earlier, they run ahead for nothing.
constexpr int PACE_COMMANDS = 90;
constexpr double NEEDLESS = MIN_EARLY + 1.1;

double ranked(std::vector<double> values, double share) {
  std::ranges::sort(values);
  return values[static_cast<std::size_t>(static_cast<double>(values.size()) * share)];
}
double upper_median(const std::vector<double>& values) {
  return ranked(values, 0.5);
}

bool jumped(const std::vector<double>& offsets) {
  if (offsets.size() <= 2 * JUMP_REPLIES) return false;
  const double before = upper_median(offsets);
  const auto last = std::span(offsets).last(JUMP_REPLIES);
  return std::ranges::all_of(last, [&](double offset) { return offset < before - JUMP_MS; }) ||
         std::ranges::all_of(last, [&](double offset) { return offset > before + JUMP_MS; });
}

}  // namespace

std::optional<std::int64_t> ZrvClockSync::request(std::int64_t now_ms) {
  std::erase_if(pending_, [&](const auto& ping) { return now_ms - ping.second > TIMEOUT_MS; });
  if (pending_.size() >= MAX_PENDING) return std::nullopt;
  nonce_ = nonce_ % ZrvRules::MAX_WHOLE + 1;
  if (!pending_.emplace(nonce_, now_ms).second) return std::nullopt;
  return nonce_;
}

bool ZrvClockSync::accept(const ClockPong& pong, std::int64_t now_ms, std::string_view match_id) {
  if (pong.match_id != match_id) return false;
  const auto ping = pending_.extract(pong.nonce);
  if (!ping) return false;
  const std::int64_t round_trip = now_ms - ping.mapped();
  if (round_trip < 0 || round_trip > TIMEOUT_MS || (ready && pong.server_tick < server_tick)) return false;
  // Those that come at once were held up on their way, and the last the least.
  if (ready && now_ms - received_ms < AT_ONCE_MS) {
    samples_.pop_back();
    offsets_.pop_back();
  }
  samples_.push_back(std::max(1.0, static_cast<double>(round_trip)));
  if (samples_.size() > MAX_SAMPLES) samples_.erase(samples_.begin());
  offsets_.push_back(static_cast<double>(pong.server_tick) * TICK_MS - static_cast<double>(now_ms));
  if (offsets_.size() > MAX_OFFSETS) offsets_.erase(offsets_.begin());
  const bool jump = jumped(offsets_);
  if (jump) offsets_.erase(offsets_.begin(), offsets_.end() - JUMP_REPLIES);
  rtt_ms = upper_median(samples_);
  // Pings that waited for a busy server tell nothing about the line.
  const double lead = upper_median(offsets_) + ranked(samples_, 0.25);
  const bool same_line = ready && !jump && std::abs(lead - lead_ms_) < NEW_LINE_MS;
  lead_ms_ = same_line ? std::lerp(lead_ms_, lead, SMOOTHING) : lead;
  server_tick = pong.server_tick;
  received_ms = now_ms;
  ready = true;
  return true;
}

double ZrvClockSync::arrival(std::int64_t now_ms) const {
  return (static_cast<double>(now_ms) + lead_ms_ + BIAS_MS) / TICK_MS;
}

namespace ZrvCommandClock {

std::int64_t arrival_tick(std::int64_t anchor_tick, double age_ms, double rtt_ms) {
  // Written so that a NaN fails too.
  const bool known = anchor_tick >= 0 && anchor_tick <= ZrvRules::MAX_WHOLE && age_ms >= 0.0 &&
                     age_ms <= MAX_SNAPSHOT_AGE_MS && rtt_ms >= 0.0 && rtt_ms <= MAX_RTT_MS;
  if (!known) return -1;
  return anchor_tick + static_cast<std::int64_t>(std::floor((age_ms + rtt_ms) * ZrvRules::HZ / 1000.0));
}

std::int64_t schedule(std::int64_t anchor_tick, double age_ms, double rtt_ms, std::int64_t last_sent_tick) {
  const std::int64_t arrival = arrival_tick(anchor_tick, age_ms, rtt_ms);
  if (arrival < 0) return -1;
  const std::int64_t next = std::max(arrival, last_sent_tick) + 1;
  return next > arrival + ZrvRules::COMMAND_EARLY_TICKS || next > ZrvRules::MAX_WHOLE ? -1 : next;
}

}  // namespace ZrvCommandClock

bool CommandPace::due(std::int64_t tick, double arrival, double frame_seconds) {
  return static_cast<double>(tick) - arrival <= BEST_EARLY + frame_seconds * ZrvRules::HZ / 2.0;
}

std::int64_t CommandPace::next(double arrival) {
  const double early = static_cast<double>(last_ + 1) - arrival;
  if (early < MIN_EARLY || early > OTHER_TIME) {
    clear();
    return last_ = ZrvCommandClock::schedule(std::llround(arrival), 0.0, 0.0, -1);
  }
  if (early > MAX_AHEAD) return -1;
  least_early_ = std::min(least_early_, early);
  if (++commands_ == PACE_COMMANDS) {
    commands_ = 0;
    if (std::exchange(least_early_, NONE) > NEEDLESS) return -1;
  }
  return ++last_;
}

}  // namespace zrv
