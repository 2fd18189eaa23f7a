// Puts recorded drawings on the screen, in few draw calls.
#pragma once

#include <memory>

#include "engine/gl/textures.h"
#include "engine/ui/canvas.h"

namespace zrv {

class CanvasRenderer {
 public:
  explicit CanvasRenderer(GlTextures& textures);
  ~CanvasRenderer();

  // Begins a frame of the interface over what is in the framebuffer. `scale` is pixels a unit.
  void begin(Vec2i pixels, float scale, const TexturePtr& atlas);
  struct Place {
    Vec2f at{0.0f};     // of the drawing's origin, in units
    float size = 1.0f;  // grown from its origin
    float opacity = 1.0f;
    Rect clip;  // in units; nothing outside is shown
  };
  void add(const Drawing& drawing, const Place& place);
  // Draws the frame, into the picture if there is one, over nothing. Returns the number of draw calls.
  int end(const TexturePtr& picture = nullptr);

 private:
  struct State;
  std::unique_ptr<State> state_;
};

}  // namespace zrv
