#include "tools/match/runner.h"

#include <chrono>
#include <cstdint>
#include <deque>
#include <string>

#include "base/files.h"
#include "base/json.h"
#include "base/random.h"
#include "net/messages.h"
#include "tools/match/observer.h"

namespace zrv {

namespace {

constexpr int FIRST_ID = 9;      // where a server's bots begin
constexpr int SEAT_STARTS = 80;  // ids decide loadouts and habits; homies start at 100

// One draw after the other: as arguments of one call they would come in an order of the compiler's choice.
std::string match_id_of(std::uint64_t seed) {
  Random random(seed);
  const auto high = static_cast<unsigned long long>(random.bits());
  const auto low = static_cast<unsigned long long>(random.bits());
  char text[40];
  std::snprintf(text, sizeof text, "%08llx-%04llx-4%03llx-8%03llx-%012llx", high >> 32, high >> 16 & 0xffff,
                high & 0xfff, low >> 48 & 0xfff, low & 0xffffffffffff);
  return text;
}

void put_line(std::FILE* out, const std::string& text) {
  std::fwrite(text.data(), 1, text.size(), out);
  std::fputc('\n', out);
}

}  // namespace

std::unique_ptr<ZrvMatch> make_bot_match(const Content& content, const RunOptions& options, int number) {
  auto match = std::make_unique<ZrvMatch>(
      content, MatchOptions{.mode = options.mode, .map = options.map, .server = true});
  const int seed = options.seed + number;
  match->match_id = match_id_of(static_cast<std::uint64_t>(seed));
  match->seed_value = 1 + seed;
  // Two matches in a row have the same bots with the sides swapped.
  match->next_actor_id = FIRST_ID + seed / 2 % SEAT_STARTS;
  match->bots.set_difficulty(options.difficulty);
  // The first bot opens the match for the others, and nobody has to warm up for a player.
  match->spawn("", seed % 2 == 0 ? Team::red : Team::blue, true);
  match->fill_bots();
  match->phase = Phase::active;
  return match;
}

void stream_match(ZrvMatch& match, std::FILE* out) {
  std::deque<ConfirmedEvent> waiting;
  const Connection events =
      match.confirmed_event.connect([&](const ConfirmedEvent& event) { waiting.push_back(event); });
  put_line(out, to_text(Json{{"kind", "match"},
                             {"map", match.map_id},
                             {"mode", text(match.mode)},
                             {"match_id", match.match_id},
                             {"difficulty", text(match.bots.difficulty())}}));
  int last_snapshot = 0;
  while (!match.result) {
    match.step();
    if (!waiting.empty()) put_line(out, messages::take_events(waiting).text);
    if (match.tick % 3 == 1 && !match.result) continue;  // twenty a second, and the last one
    put_line(out, messages::snapshot(match.snapshot(last_snapshot), match.result.has_value()).text);
    last_snapshot = match.tick;
  }
  while (!waiting.empty()) put_line(out, messages::take_events(waiting).text);
  put_line(out, to_text(Json{{"kind", "result"}, {"result", result_record(*match.result)}}));
}

bool watch_match(ZrvMatch& match, const RunOptions& options, Totals& totals) {
  using Time = std::chrono::steady_clock;
  Observer observer(match, totals);
  const int first = options.from * ZrvRules::HZ, last = options.to * ZrvRules::HZ;
  std::chrono::duration<double> spent{0};
  while (!match.result) {
    const auto start = Time::now();
    match.step();
    spent += Time::now() - start;
    observer.look();
    if (options.follow > 0 && match.tick >= first && match.tick <= last) observer.follow(options.follow);
  }
  const MatchResult& result = *match.result;
  totals.count(result);
  std::printf("%s %s %s seed %d, %s, winner %s %d %d : %d, %d s played in %.2f s (%.1f us a tick)\n",
              match.map_id.c_str(), text(match.mode).data(), text(match.bots.difficulty()).data(),
              match.seed_value - 1, text(result.reason).data(), text(result.winner).data(),
              result.winner_actor_id, result.red_score, result.blue_score, result.duration_seconds,
              spent.count(), spent.count() * 1e6 / match.tick);
  observer.report_stops();
  if (options.matches == 1) observer.report_fighters();
  if (options.picture.empty()) return true;
  map_tool::Plan plan(match.arena);
  plan.add_contents();
  observer.draw(plan, first, last);
  return write_file(options.picture, plan.png());
}

}  // namespace zrv
