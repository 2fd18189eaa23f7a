#include "client/link/online_play.h"

#include "base/random.h"
#include "net/api_client.h"

namespace zrv {

namespace {

constexpr std::int64_t POLL_MS = 2000;
constexpr std::int64_t BREATH_MS = 1000;         // before the player is led back by himself
constexpr std::int64_t REFUSED_MS = 8000;        // the same when that was refused: there are three attempts
constexpr std::int64_t PROBE_MS = 30000;         // a match that was lost may be over
constexpr std::int64_t CANCELLATION_MS = 30000;  // so long a cancellation is repeated

}  // namespace

OnlinePlay::OnlinePlay(const LinkServices& services, ZrvAppCoordinator& coordinator)
    : flow(coordinator), client(services), loop_(services.loop), window_(services.loop.clock()) {
  connections_.push_back(flow.changed.connect([this] { take_change(); }));
  connections_.push_back(flow.admission_ready.connect(
      [this](const Allocation& allocation, const MatchTicket& ticket) { connect(allocation, ticket); }));
  connections_.push_back(client.admitted.connect([this](const std::string& id) { take_admission(id); }));
  connections_.push_back(client.snapshot_received.connect(
      [this](const Snapshot& snapshot) { over_ |= snapshot.phase == Phase::finishing; }));
  connections_.push_back(client.failed.connect([this](const std::string& code) { lose(code); }));
  connections_.push_back(loop_.frame.connect([this](double) { frame(); }));
  tasks_.run(poll_for_ever());
}

void OnlinePlay::set_prepare(std::function<Task<bool>()> prepare) {
  prepare_ = prepare;
  flow.set_prepare_play(std::move(prepare));
}

// --- In and out

void OnlinePlay::open_online() {
  tasks_.run(enter());
}

Task<> OnlinePlay::enter() {
  open_ = true;
  flow.suspended = false;
  if (const Result<> usable = flow.find_backend(); !usable) {
    flow.recovery_reason.clear();
    flow.begin_recovery(usable.code());
    co_return;
  }
  const int generation = flow.generation();
  if (prepare_) {
    Task<bool> preparing = prepare_();
    const bool ready = co_await std::move(preparing);
    if (!ready || !open_ || generation != flow.generation()) co_return;
  }
  const bool signed_in = flow.session && !flow.boot_failed && !flow.boot_active;
  Task<bool> arriving = signed_in ? flow.resume() : flow.boot(make_uuid());
  co_await std::move(arriving);
  if (open_) arrived.emit();
}

void OnlinePlay::close_online() {
  if (!open_) return;
  begin_resuming();
  resuming_ = match_waits_ = false;
  window_.cancel();
  flow.retire_match_view();
  open_ = false;
  client.close();
  stop_playing();
}

void OnlinePlay::queue(std::string input_type) {
  tasks_.run(flow.queue(flow.region(), std::move(input_type)));
}

// --- The match

void OnlinePlay::connect(const Allocation& allocation, const MatchTicket& ticket) {
  if (!open_ || flow.suspended) return;
  over_ = false;
  Allocation to = allocation;
  if (reroute && to.endpoint) reroute(*to.endpoint);
  const Result<> connecting = client.connect_match(to, ticket, flow.api.trusted_ca);
  // Trying again helps against all but an old version.
  if (!connecting)
    flow.begin_recovery(connecting.code() == "version_mismatch" ? "version_mismatch" : "unavailable");
}

void OnlinePlay::take_admission(const std::string& match_id) {
  if (flow.cancel_requested || flow.requires_resume_confirmation) return client.close();
  if (!open_ || asleep_ || flow.screen != OnlineScreen::Connecting || !flow.allocation ||
      flow.allocation->match_id != match_id)
    return;
  if (window_.open() && reconnect_seconds() == 0) return give_up_seat();
  window_.confirmed();
  playing_ = true;
  flow.match_admitted(match_id);
  entered.emit();
}

void OnlinePlay::cancel_connection() {
  if (client.actor_id() > 0) return;
  client.close();
  tasks_.run(flow.cancel_queue());
}

void OnlinePlay::lose(const std::string& code) {
  if (playing_ && over_) return finish();  // the server hangs up after its last word
  if (!open_ || (!playing_ && flow.screen != OnlineScreen::Connecting)) return;
  if (code == "forbidden") return give_up_seat();
  if (code == "played_elsewhere") return give_up_seat(code);  // two that come back would never play
  stop_playing();
  if (flow.allocation && !flow.allocation->match_id.empty())
    window_.begin(flow.allocation->match_id, now_ms());
  probe_until_ms_ = now_ms() + PROBE_MS;
  flow.begin_recovery(code);
  tasks_.run(return_later(BREATH_MS));
}

void OnlinePlay::take_change() {
  if (flow.cancel_requested || flow.screen == OnlineScreen::Results) window_.cancel();
  if (flow.error_code != "match_cancelled") return;
  window_.cancel();
  probe_until_ms_ = 0;
  client.close();
  stop_playing();
}

void OnlinePlay::frame() {
  if (playing_ && over_) finish();
  if (window_.open() && reconnect_seconds() == 0 && !asleep_ && !resuming_) give_up_seat();
}

void OnlinePlay::finish() {
  window_.cancel();
  finished.emit();
  client.close();
  stop_playing();
  if (flow.allocation) flow.match_finished(flow.allocation->match_id);
  tasks_.run(flow.refresh_result());
}

void OnlinePlay::stop_playing() {
  over_ = false;
  if (std::exchange(playing_, false)) stopped.emit();
}

void OnlinePlay::give_up_seat(std::string_view why) {
  begin_resuming();
  resuming_ = match_waits_ = false;
  flow.suspend();
  client.close();
  stop_playing();
  window_.cancel();
  flow.forget_allocation();
  flow.suspended = false;
  flow.error_code = flow.recovery_reason = why;
  flow.show(OnlineScreen::Home);
}

// --- What has to be asked for

Task<> OnlinePlay::poll_for_ever() {
  for (;;) {
    co_await loop_.wait_ms(POLL_MS);
    tasks_.run(poll());
  }
}

Task<> OnlinePlay::poll() {
  if (!open_ || flow.busy || flow.suspended) co_return;
  const std::int64_t now = now_ms();
  Task<bool> asked;
  if (flow.screen == OnlineScreen::Queue) {
    asked = flow.poll_allocation();
  } else if (flow.screen == OnlineScreen::Room) {
    co_await flow.refresh_room();
    if (!flow.room || flow.screen != OnlineScreen::Room || flow.room->state == RoomState::lobby) co_return;
    asked = flow.room_allocation();
  } else if (flow.screen == OnlineScreen::Results && !flow.result_confirmed()) {
    asked = flow.refresh_result();
  } else if (flow.screen == OnlineScreen::Recovery && flow.cancel_requested &&
             now - flow.cancel_started_ms < CANCELLATION_MS) {
    asked = flow.cancel_queue();
  } else if (flow.screen == OnlineScreen::Recovery && now < probe_until_ms_) {
    asked = flow.refresh_result(true);
  } else {
    co_return;
  }
  co_await std::move(asked);
}

// --- Back into a match that was lost

// Makes the flow that leads back now give up, for another one.
int OnlinePlay::begin_resuming() {
  resuming_ = true;
  return ++epoch_;
}

Task<> OnlinePlay::return_later(std::int64_t ms) {
  const int epoch = epoch_;
  co_await loop_.wait_ms(ms);
  if (!current(epoch) || flow.screen != OnlineScreen::Recovery || !can_reconnect()) co_return;
  Task<> returning = return_to_match();
  co_await std::move(returning);
}

Task<> OnlinePlay::return_to_match() {
  if (!open_ || asleep_ || resuming_) co_return;
  const int epoch = begin_resuming();
  flow.suspended = false;
  const bool over = co_await flow.refresh_result(true);
  if (!current(epoch)) co_return;
  if (over) {
    resuming_ = false;
    co_return;
  }
  if (!window_.can_attempt(now_ms())) co_return give_up_seat();
  const bool welcome = co_await flow.refresh_config();
  if (!current(epoch)) co_return;
  bool granted = false;
  if (welcome) {
    Task<bool> attempt = window_.resume(flow, now_ms());
    granted = co_await std::move(attempt);
    if (!current(epoch)) co_return;
  }
  resuming_ = false;
  if (welcome && !granted && window_.open() && reconnect_seconds() == 0) co_return give_up_seat();
  // As long as there is a seat to return to.
  if (!granted) tasks_.run(return_later(welcome ? REFUSED_MS : BREATH_MS));
}

// --- The program sleeps and wakes

void OnlinePlay::suspend() {
  if (std::exchange(asleep_, true)) return;
  begin_resuming();
  resuming_ = false;
  if (!open_) return;
  const bool connecting =
      flow.screen == OnlineScreen::Connecting && flow.allocation && !flow.allocation->match_id.empty();
  if (playing_ || connecting) {
    match_waits_ = true;
    window_.begin(flow.allocation->match_id, now_ms());
    client.close();
    stop_playing();
    flow.begin_recovery("connection_lost");
  }
  flow.suspend();
}

void OnlinePlay::resume() {
  if (!std::exchange(asleep_, false) || !open_) return;
  flow.suspended = false;
  tasks_.run(std::exchange(match_waits_, false) ? return_to_match() : refresh_after_sleep());
}

Task<> OnlinePlay::refresh_after_sleep() {
  const int epoch = begin_resuming();
  const auto done = [this] { resuming_ = false; };
  if (flow.boot_failed) {
    flow.begin_recovery("boot_interrupted");
    co_return done();
  }
  const bool welcome = co_await flow.refresh_config();
  if (!current(epoch)) co_return;
  Task<bool> next;
  if (!welcome) co_return done();
  if (flow.screen == OnlineScreen::Results)
    next = flow.refresh_result();
  else if (flow.allocation)
    next = flow.poll_allocation();
  else if (flow.room)
    next = flow.refresh_room();
  else if (flow.session)
    next = flow.load_profile();
  else
    co_return done();
  co_await std::move(next);
  if (current(epoch)) done();
}

// --- After the match

void OnlinePlay::leave_results(bool next_match, std::string input_type) {
  tasks_.run(go_on_from_results(next_match, std::move(input_type)));
}

Task<> OnlinePlay::go_on_from_results(bool next_match, std::string input_type) {
  const auto wait_on = [this](const char* why) {
    flow.error_code = why;
    flow.show(OnlineScreen::Results);
  };
  // The player may have gone elsewhere while the backend was asked.
  const auto left = [this, generation = flow.generation()] {
    return !open_ || flow.generation() != generation || flow.screen != OnlineScreen::Results;
  };
  if (!flow.result_confirmed()) {
    co_await flow.refresh_result();
    if (left()) co_return;
    if (!flow.result_confirmed()) co_return wait_on("result_pending");
  }
  if (flow.room) {
    const bool there = co_await flow.refresh_room();
    if (!there || left()) co_return;
    if (flow.room->state != RoomState::lobby) co_return wait_on("room_playing");
  }
  flow.forget_allocation();
  flow.error_code.clear();  // he has waited long enough
  if (flow.room) co_return flow.show(OnlineScreen::Room);
  Task<bool> next = next_match ? flow.queue(flow.region(), std::move(input_type)) : flow.load_profile();
  co_await std::move(next);
}

}  // namespace zrv
