#include "client/people/clips.h"

#include <array>
#include <string>

namespace zrv {
namespace {

constexpr std::string_view CLIP_DIR = "Art/Animations/Clips/";

constexpr std::array<std::string_view, 17> FIGHTER_CLIPS{"Idle",
                                                         "Walk",
                                                         "Jog_Fwd",
                                                         "Sprint",
                                                         "Crouch_Idle",
                                                         "Crouch_Fwd",
                                                         "Pistol_Aim_Neutral",
                                                         "Pistol_Reload",
                                                         "Idle_TalkingPhone",
                                                         "Phone_Text",
                                                         "OverhandThrow",
                                                         "Pistol_Shoot",
                                                         "Hit_Chest",
                                                         "Death01",
                                                         "Pistol_Idle",
                                                         "Driving",
                                                         "Jump"};

// Bodies move by the simulation, never by what an animator recorded.
ClipPtr clean(const Clip& clip) {
  auto cleaned = std::make_shared<Clip>(clip);
  std::erase_if(cleaned->tracks, [](const Clip::Track& track) {
    return track.node.find("MotionExtraction") != std::string::npos || track.bone == "MotionExtraction";
  });
  return cleaned;
}

}  // namespace

bool add_clip(ClipLibrary& library, Assets& assets, std::string_view name) {
  if (library.contains(name)) return true;
  const ModelPtr file = assets.model(std::string(CLIP_DIR) + std::string(name) + ".glb");
  if (!file || file->clips().empty()) return false;
  library.emplace(name, clean(*file->clips()[0]));
  return true;
}

std::shared_ptr<ClipLibrary> make_clips(Assets& assets) {
  auto library = std::make_shared<ClipLibrary>();
  for (const std::string_view name : FIGHTER_CLIPS) add_clip(*library, assets, name);
  return library;
}

}  // namespace zrv
