#include "client/narrator/narrator.h"

#include <algorithm>
#include <utility>

#include "base/json.h"
#include "base/resources.h"
#include "base/text.h"
#include "client/quality/frame_profile.h"
#include "net/client_edition.h"

namespace zrv {
namespace {

constexpr std::string_view SECTION = "narrator", ENABLED = "enabled", CLEAN = "clean_captions";
constexpr std::size_t MAX_QUEUE = 2;
constexpr int IMPORTANT = 4;  // from this priority on, lines need no quiet before them
constexpr int MAX_RECORDINGS = 10;

std::string stream_path(std::string_view event, int variant) {
  return "Art/Audio/Narrator/" + std::string(event) + "_" + std::to_string(variant) + ".ogg";
}

// The demo has clean callouts for what its players pick up, and captions for the rest.
bool voiced_in_demo(std::string_view event) {
  return event == "shoes_pickup" || event == "dual_pickup";
}

}  // namespace

ZrvNarrator::ZrvNarrator(const Services& services)
    : Node("Narrator"),
      services_(services),
      choice_(services.user_files,
              ZrvClientEdition::demo(services.features) ? "zrv-demo-narrator.cfg" : "zrv-narrator.cfg"),
      enabled_(read_bool(choice_.get(SECTION, ENABLED)).value_or(true)),
      clean_captions_(read_bool(choice_.get(SECTION, CLEAN)).value_or(false)),
      demo_(ZrvClientEdition::demo(services.features)),
      random_(static_cast<std::uint64_t>(services.clock.us())),
      announcer_(services.mixer, nullptr, {.bus = SoundBus::narrator}),
      caller_(services.mixer, nullptr, {.volume_db = 1.0f}) {
  for (const Announcement& row : ANNOUNCEMENTS)
    if (!row.caption.empty()) event(row.event);
  read_lines();
}

// --- What there is to say

ZrvNarrator::Event& ZrvNarrator::event(std::string_view id) {
  const auto [entry, added] = events_.try_emplace(std::string(id));
  if (added) {
    const auto* row = std::ranges::find(ANNOUNCEMENTS, id, &Announcement::event);
    if (row != std::end(ANNOUNCEMENTS)) entry->second.rules = *row;
    entry->second.rules.event = entry->first;
  }
  return entry->second;
}

void ZrvNarrator::read_lines() {
  const char* name = demo_ ? "Content/demo-narrator-lines.json" : "Content/narrator-lines.json";
  const Json file = services_.files.read_json(name).value_or(Json());
  const Json& lines = field(file, "events");
  if (!lines.is_object()) return;
  for (const auto& [id, variants] : lines.items()) {
    if (!variants.is_array()) continue;
    Event& told = event(id);
    for (const Json& line : variants)
      told.lines.push_back(strip_tags(line.is_string() ? line.get<std::string>() : to_text(line)));
  }
}

// Called before a line, not at the start: in browsers the recordings come later than the announcer.
void ZrvNarrator::find_recordings(Event& event) const {
  if (!event.recorded.empty() || event.lines.empty() || (demo_ && !voiced_in_demo(event.rules.event))) return;
  const int most = std::max(static_cast<int>(event.lines.size()), MAX_RECORDINGS);
  for (int variant = 1; variant <= most; ++variant)
    if (services_.files.exists(stream_path(event.rules.event, variant))) event.recorded.push_back(variant);
}

int ZrvNarrator::pick_variant(Event& event) {
  find_recordings(event);
  if (event.recorded.empty()) return event.lines.empty() ? 0 : 1;
  std::vector<int> fresh = event.recorded;
  if (fresh.size() > 1) std::erase(fresh, event.last_variant);
  return fresh[static_cast<std::size_t>(random_.whole(0, static_cast<std::int64_t>(fresh.size()) - 1))];
}

std::string ZrvNarrator::caption(const Event& event, int variant) const {
  const auto line = static_cast<std::size_t>(variant) - 1;
  std::string text = line < event.lines.size() ? event.lines[line] : std::string(event.rules.caption);
  return clean_captions_ ? mask(std::move(text)) : text;
}

// --- Who speaks when

bool ZrvNarrator::say(std::string_view id) {
  const auto found = events_.find(event_for(id));
  if (!enabled_ || found == events_.end()) return false;
  Event& event = found->second;
  const Announcement& rules = event.rules;
  const std::int64_t now = services_.clock.ms();
  if (event.asked_ms && now - *event.asked_ms < rules.cooldown_ms) return false;
  if (rules.priority < IMPORTANT && !current_ && now - last_end_ms_ < GAP_MS) return false;
  event.asked_ms = now;
  if (current_ && announcer_.playing() && rules.priority <= current_->rules.priority)
    wait_its_turn(event);
  else
    play(event);
  return true;
}

void ZrvNarrator::take_back(std::string_view id) {
  std::erase_if(queue_, [id](const Event* event) { return event->rules.event == id; });
}

void ZrvNarrator::wait_its_turn(Event& event) {
  const auto place = std::ranges::find_if(
      queue_, [&](const Event* other) { return other->rules.priority < event.rules.priority; });
  queue_.insert(place, &event);
  if (queue_.size() > MAX_QUEUE) queue_.pop_back();
}

void ZrvNarrator::play(Event& event) {
  current_ = &event;
  const int variant = event.last_variant = pick_variant(event);
  const bool recorded = std::ranges::count(event.recorded, variant) > 0;
  announcer_.sound = recorded ? services_.sounds.load(stream_path(event.rules.event, variant)) : nullptr;
  announcer_.play();
  caption_until_ms_ = services_.clock.ms() + CAPTION_MS;
  line_started.emit(std::string(event.rules.event), caption(event, variant));
}

void ZrvNarrator::next() {
  Event& event = *queue_.front();
  queue_.erase(queue_.begin());
  play(event);
}

void ZrvNarrator::clear() {
  announcer_.stop();
  caller_.stop();
  on_hold_ = nullptr;
  queue_.clear();
  current_ = nullptr;
}

void ZrvNarrator::on_frame(double seconds) {
  const auto measured = services_.profile.measure("narrator");
  const bool spoken = announcer_.update();
  const bool shown = !announcer_.playing() && services_.clock.ms() >= caption_until_ms_;
  if (current_ && (spoken || shown)) {
    current_ = nullptr;
    last_end_ms_ = services_.clock.ms();
  }
  // Whoever is on the phone comes before what the announcer has still to say.
  caller_.update();
  if (on_hold_ && !announcer_.playing()) character_line(*std::exchange(on_hold_, nullptr));
  if (!current_ && !queue_.empty() && !caller_.playing()) next();
  duck(static_cast<float>(seconds));
}

void ZrvNarrator::duck(float seconds) {
  constexpr float DOWN = 40.0f, UP_AGAIN = 14.0f;  // dB a second
  const float wanted = announcer_.playing() ? DUCK_DB : 0.0f;
  if (wanted == duck_db_) return;
  duck_db_ += std::clamp(wanted - duck_db_, -DOWN * seconds, UP_AGAIN * seconds);
  services_.mixer.set_duck_db(-duck_db_);
}

void ZrvNarrator::on_leave() {
  clear();
  services_.mixer.set_duck_db(0.0f);
}

// --- The people of the call-ins

bool ZrvNarrator::character_line(const VoiceLine& line, Node3D* from) {
  if (!enabled_) return false;
  const std::string role(line.role), id(line.id);
  if (!from && announcer_.playing()) {
    // The line waits, unless the announcer is just telling the same: "snitch_theirs" and "snitch_theirs_1".
    if (!current_ || !(role + "_" + id).starts_with(current_->rules.event)) on_hold_ = &line;
    return true;
  }
  line_started.emit("voice_" + role + "_" + id, speaker_label(role) + ": " + std::string(line.text));
  SoundPtr sound = services_.sounds.load("Audio/Voices/" + role + "/" + id + ".ogg");
  if (!from) {
    caller_.sound = std::move(sound);
    caller_.play();
  } else {
    play_once(*from, "Voice", services_.mixer, std::move(sound), Vec3f(0.0f),
              {.volume_db = 6.0f, .place = SoundPlace{.unit_size = 14.0f, .max_distance = 120.0f}});
  }
  return true;
}

// --- The player's choice

void ZrvNarrator::save() {
  choice_.set(SECTION, ENABLED, enabled_);
  choice_.set(SECTION, CLEAN, clean_captions_);
  static_cast<void>(choice_.save());  // it holds for this run at least
}

void ZrvNarrator::set_enabled(bool value) {
  enabled_ = value;
  save();
  if (!value) clear();
}

void ZrvNarrator::set_clean_captions(bool value) {
  clean_captions_ = value;
  save();
}

}  // namespace zrv
