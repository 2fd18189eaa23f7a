#include "client/shell/menu_ambience.h"

#include "client/world/menu_backdrop.h"
#include "engine/sound/sound.h"
#include "engine/window/window.h"

namespace zrv {
namespace {

constexpr int BEHIND_ALL = -10;
constexpr float MUSIC_DB = -12.0f;
constexpr double FADE_SECONDS = 0.5;

}  // namespace

MenuAmbience::MenuAmbience(UiRoot& ui, const Services& services)
    : ui_(ui),
      services_(services),
      music_(ui.add<SoundLoop>("MenuMusic", services.mixer, services.sounds, "menu_music",
                               VoiceSettings{.volume_db = MUSIC_DB})) {}

void MenuAmbience::ensure_menu_backdrop() {
  if (backdrop_ || !ui_.window() || !ui_.window()->draws()) return;
  backdrop_ = ui_.add<ZrvMenuBackdrop>(services_.assets);
  backdrop_->set_z(BEHIND_ALL);
  music_.start();
}

void MenuAmbience::free_menu_backdrop() {
  if (backdrop_) backdrop_->free_later();
  backdrop_ = {};
  music_.end(FADE_SECONDS);
}

}  // namespace zrv
