// One program for each kind of surface that occurs, compiled when first needed.
#pragma once

#include <cstdint>
#include <memory>
#include <unordered_map>

#include "engine/gl/program.h"
#include "engine/scene/material.h"
#include "engine/scene/stage.h"

namespace zrv {

// Where the scene's shaders find their common data.
namespace Slot {
inline constexpr unsigned FRAME_BLOCK = 0, LAMP_BLOCK = 1, POSE_BLOCK = 2;
inline constexpr int ALBEDO = 0, NORMAL = 1, ROUGHNESS = 2, EMISSION = 3, LAMP_GRID = 4, SHADOW = 5,
                     PANORAMA = 6, BAKED_LIGHT = 7, REFLECTION = 8, FIRST_OWN = 9;
}  // namespace Slot

class SurfacePrograms {
 public:
  struct Use {
    bool skinned = false;
    bool shadows = false;    // the sun throws some in this frame
    bool mirrored = false;   // shiny things mirror a picture
    bool reflected = false;  // drawn as wet ground shows it
  };

  GlProgram& color(const Material& material, const Use& use, const RenderQuality& quality);
  // Has the program compiled without waiting for it. True once the device is done with it.
  bool request(const Material& material, const Use& use, const RenderQuality& quality);
  // The program for shadow maps; `cut` when the material has holes.
  GlProgram& depth(bool skinned, bool cut);
  bool request_depth(bool skinned, bool cut);
  // How many programs have ever been asked for.
  int requested() const { return requested_; }
  int used() const { return used_; }

 private:
  struct Entry {
    GlProgram program;
    bool used = false;
  };
  using Entries = std::unordered_map<std::uint32_t, Entry>;
  Entry& find(std::uint32_t traits, const std::shared_ptr<const Shader>& shader);
  GlProgram& get(std::uint32_t traits, const std::shared_ptr<const Shader>& shader);

  struct Custom {
    std::shared_ptr<const Shader> shader;
    Entries programs;
  };
  Entries standard_;
  std::unordered_map<const Shader*, Custom> custom_;
  int requested_ = 0;
  int used_ = 0;
};

}  // namespace zrv
