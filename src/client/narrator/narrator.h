// The announcer of matches, one for the whole run. Speaks one line at a time, the important ones first, while
// everything else steps back; also lends the people of the call-ins their voices.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/random.h"
#include "base/settings.h"
#include "client/narrator/announcements.h"
#include "client/narrator/voice_lines.h"
#include "client/services.h"
#include "engine/scene/node3d.h"
#include "engine/sound/player.h"

namespace zrv {

class ZrvNarrator : public Node {
 public:
  static constexpr std::int64_t GAP_MS = 900;       // of quiet before what matters little
  static constexpr std::int64_t CAPTION_MS = 1400;  // a line without a recording
  static constexpr float DUCK_DB = -7.0f;           // everything else, while he speaks

  explicit ZrvNarrator(const Services& services);

  // Whoever speaks: the event, or "voice_driver_roll_1", and the caption.
  Signal<std::string, std::string> line_started;

  // False when there is nothing to say, or it was said just now. True also for what waits its turn, where the
  // least important lines may be dropped.
  bool say(std::string_view id);
  // For news that is no longer true, if it still waits its turn.
  void take_back(std::string_view id);
  // One of VOICE_LINES: from a place at once, whatever the announcer is saying; or as on the phone, where
  // people let him finish.
  bool character_line(const VoiceLine& line, Node3D* from = nullptr);
  // Silence. What was said lately is still not said again.
  void clear();

  // The player's choice, which is kept.
  bool enabled() const { return enabled_; }
  void set_enabled(bool value);
  bool clean_captions() const { return clean_captions_; }
  void set_clean_captions(bool value);

 protected:
  void on_frame(double seconds) override;
  void on_leave() override;

 private:
  struct Event {
    Announcement rules;
    std::vector<std::string> lines;  // captions of the recordings, from the first on
    std::vector<int> recorded;       // numbers of the recordings that there are
    int last_variant = 0;
    std::optional<std::int64_t> asked_ms;
  };

  void read_lines();
  Event& event(std::string_view id);
  void play(Event& event);
  void find_recordings(Event& event) const;
  int pick_variant(Event& event);
  std::string caption(const Event& event, int variant) const;
  void wait_its_turn(Event& event);
  void next();
  void duck(float seconds);
  void save();

  const Services services_;
  Settings choice_;
  bool enabled_;
  bool clean_captions_;
  const bool demo_;
  Random random_;

  std::map<std::string, Event, std::less<>> events_;
  Event* current_ = nullptr;   // that occupies the announcer
  std::vector<Event*> queue_;  // most important first
  std::int64_t caption_until_ms_ = 0;
  std::int64_t last_end_ms_ = -GAP_MS;
  float duck_db_ = 0.0f;
  SoundVoice announcer_;
  SoundVoice caller_;  // whoever is on the phone
  const VoiceLine* on_hold_ = nullptr;
};

}  // namespace zrv
