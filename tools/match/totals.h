// What happened in all the matches that were played, to judge bots, weapons and maps by.
#pragma once

#include <array>
#include <map>
#include <string>
#include <string_view>

#include "base/table.h"
#include "sim/match/match.h"

namespace zrv {

// What a living fighter does in a tick.
enum class Doing : std::uint8_t { moving, in_cover, at_gun, fighting, waiting, hindered };
constexpr std::array<std::string_view, 6> names_of(Doing) {
  return {"moving", "in cover", "at a gun", "fighting on the spot", "waiting", "hindered"};
}

class Totals {
 public:
  void count(const ZrvMatch& match, const ConfirmedEvent& event);
  void count(Doing doing) { ++ticks_doing_[doing]; }
  void count_return() { ++returns_; }
  void count_stop() { ++stops_; }
  void count(const MatchResult& result);

  void report() const;

 private:
  using Shares = std::map<std::string, int, std::less<>>;

  void add(const char* group, std::string_view name) { ++events_[group][std::string(name)]; }
  void print_shares(const std::string& group, const Shares& shares) const;

  int matches_ = 0;
  Table<Team, int> wins_;
  std::map<std::string, Shares> events_;  // "kills": "rifle": 27
  Table<Doing, int> ticks_doing_;
  int returns_ = 0;
  int early_deaths_ = 0;  // of those who had just come back
  int stops_ = 0;
};

}  // namespace zrv
