#include "tools/headless_client/player.h"

#include <algorithm>
#include <filesystem>

#include "base/json.h"
#include "base/random.h"
#include "net/tls_context.h"

namespace zrv {

namespace {

constexpr std::int64_t POLL_MS = 2000;  // of search and result, as the screens do it
constexpr std::int64_t RESULT_MS = 60000;

}  // namespace

HeadlessPlayer::HeadlessPlayer(const LinkServices& services, PlayerOptions options)
    : loop_(services.loop),
      content_(services.content),
      features_(services.features),
      options_(std::move(options)),
      files_(std::filesystem::temp_directory_path() / ("zrv_headless_" + make_uuid())),
      online_({.loop = services.loop,
               .contracts = services.contracts,
               .content = services.content,
               .files = files_,
               .storage = &storage_,
               .features = services.features,
               .open_browser = {},
               .read_config = [this] { return options_.config; },
               .usable_authority = usable_authority}),
      play_(services, online_.flow) {
  play_.reroute = [this](Endpoint& endpoint) { reroute(endpoint); };
  connections_.push_back(play_.entered.connect([this] { enter(); }));
  connections_.push_back(play_.finished.connect([this] { finished_ = true; }));
  connections_.push_back(play_.stopped.connect([this] { live_.reset(); }));
  connections_.push_back(
      play_.client.snapshot_received.connect([this](const Snapshot& snapshot) { figures_.count(snapshot); }));
  connections_.push_back(play_.client.failed.connect([this](const std::string& code) {
    if (in_match()) figures_.losses.push_back(code);
  }));
  connections_.push_back(loop_.tick.connect([this] { tick(); }));
  connections_.push_back(loop_.frame.connect([this](double) { poll_line(); }));
}

Task<> HeadlessPlayer::run() {
  play_.open_online();
  while (flow_.screen == OnlineScreen::Boot) co_await loop_.next_frame();
  if (flow_.screen != OnlineScreen::Home) co_return give_up("boot: " + flow_.recovery_reason);
  const bool found = co_await find_match();
  if (!found) co_return give_up("search: " + flow_.recovery_reason);
  while (!finished_ && (play_.playing() || play_.reconnecting())) co_await loop_.next_frame();
  if (!finished_) co_return give_up("lost");
  co_await await_result();
  done_ = true;
}

Task<bool> HeadlessPlayer::find_match() {
  flow_.queue_mode = options_.mode;
  Task<bool> search = options_.meeting ? meet() : flow_.queue(options_.config.region, "Gamepad");
  const bool searching = co_await std::move(search);
  while (searching && !play_.playing() && flow_.screen != OnlineScreen::Recovery) co_await loop_.next_frame();
  co_return play_.playing();
}

// Everybody changes the room at the same time, so each change may have to be made again.
Task<bool> HeadlessPlayer::meet() {
  Meeting& meeting = *options_.meeting;
  const bool host = options_.number == 0;
  if (host) {
    co_await flow_.create_room(true);
    if (flow_.room) meeting.join_code = flow_.room->join_code;
  }
  while (!flow_.room && flow_.screen != OnlineScreen::Recovery) {
    co_await loop_.wait_ms(POLL_MS / 4);
    if (!meeting.join_code.empty()) co_await flow_.join_room(meeting.join_code);
  }
  while (flow_.screen == OnlineScreen::Room) {
    co_await loop_.wait_ms(POLL_MS / 4);
    co_await flow_.refresh_room();
    if (const RoomMember* self = own_place(); self && !self->ready) co_await flow_.ready(self->team, true);
    if (!host) co_await flow_.room_allocation();
    if (host && all_ready()) co_await flow_.start_room();
  }
  co_return flow_.screen != OnlineScreen::Recovery;
}

// Null outside of rooms.
const RoomMember* HeadlessPlayer::own_place() const {
  if (!flow_.room) return nullptr;
  const auto& members = flow_.room->members;
  const auto self = std::ranges::find(members, flow_.session_player_id(), &RoomMember::player_id);
  return self == members.end() ? nullptr : &*self;
}

bool HeadlessPlayer::all_ready() const {
  return flow_.room && flow_.room->members.size() == options_.meeting->players &&
         std::ranges::all_of(flow_.room->members, &RoomMember::ready);
}

// Waits for the confirmed result, for which `play_` asks.
Task<> HeadlessPlayer::await_result() {
  const std::int64_t deadline = loop_.clock().ms() + RESULT_MS;
  while (!flow_.result_confirmed() && loop_.clock().ms() < deadline) co_await loop_.next_frame();
  figures_.confirmed = flow_.result_confirmed();
  if (!figures_.confirmed) figures_.failure = "no result: " + flow_.recovery_reason;
}

void HeadlessPlayer::reroute(Endpoint& endpoint) {
  const LinkConditions& line = options_.line;
  const bool good = line.delay_ms == 0 && line.jitter_ms == 0 && line.loss == 0.0;
  if (good && options_.cut_after_s == 0) return;
  relay_.emplace(endpoint.port, loop_.clock(), static_cast<std::uint64_t>(options_.number) + 1);
  relay_->conditions = line;
  endpoint.port = relay_->port();
}

void HeadlessPlayer::enter() {
  if (entered_ms_ == 0) entered_ms_ = loop_.clock().ms();
  measured_ = {};
  live_.emplace(play_.client, loop_.clock(), content_);
}

void HeadlessPlayer::tick() {
  if (!live_) return;
  live_->take_news();
  live_->act(pilot_.next(*live_));
  measure();
  const bool due = figures_.seconds > static_cast<double>(options_.cut_after_s);
  if (options_.cut_after_s > 0 && figures_.losses.empty() && due) relay_->conditions.loss = 1.0;
}

void HeadlessPlayer::measure() {
  if (const ZrvActor* fighter = live_->fighter()) figures_.count(*live_->prediction(), *fighter);
  figures_.seconds = static_cast<double>(loop_.clock().ms() - entered_ms_) / 1000.0;
  figures_.round_trip_ms = play_.client.clock().rtt_ms;
  const Traffic now = play_.client.network().traffic();
  figures_.bytes_down += now.bytes_received - measured_.bytes_received;
  figures_.bytes_up += now.bytes_sent - measured_.bytes_sent;
  measured_ = now;
}

void HeadlessPlayer::give_up(const std::string& reason) {
  figures_.failure = reason;
  done_ = true;
}

}  // namespace zrv
