// Comments on a match: decides what is worth a line of news, big words, the announcer or a piece of music.
// Says so by signals, and to the announcer; whoever shows a match connects to them.
#pragma once

#include <string>
#include <vector>

#include "client/narrator/feed_entry.h"
#include "client/narrator/match_news.h"
#include "client/narrator/narrator.h"
#include "client/played/played_match.h"

namespace zrv {

class ZrvMatchDirector : public Node {
 public:
  // For one match. All of it outlives the director.
  ZrvMatchDirector(const Services& services, PlayedMatch& played, ZrvNarrator& announcer);

  Signal<FeedEntry> feed;
  Signal<std::string, Color> banner;
  ZrvNarrator& narrator;

 protected:
  void on_frame(double seconds) override;
  void on_leave() override;

 private:
  void present(const ConfirmedEvent& event);
  void kill(const KillEvent& kill);
  void own_kill(const KillEvent& kill);
  void call_in(const CallInEvent& call);
  void tell(const MatchNews& news);
  std::string actor_name(int actor_id) const;
  Team shown_team(Team team) const;

  // What follows from how the match stands.
  void watch_start();
  void watch_lead(const ZrvActor& fighter);
  void watch_clock();
  void watch_calls(const ZrvActor& fighter);
  void watch_end(const ZrvActor& fighter);

  const Services services_;
  PlayedMatch& played_;
  SoundVoice stinger_;

  bool started_ = false, first_blood_ = false, minute_warned_ = false, finished_ = false;
  int last_lead_ = 0;                       // 1: the player's side, -1: the other
  int ready_calls_ = 0;                     // by their masks, as announced
  std::vector<std::int64_t> recent_kills_;  // the player's, in ms
  int streak_ = 0;
  int last_killer_ = 0;  // who owes the player one
};

}  // namespace zrv
