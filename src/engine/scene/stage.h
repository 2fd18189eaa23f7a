// A world of its own that becomes a picture: the match, a preview in the store, the backdrop of a menu.
// Everything below the node belongs to it, down to the next stage.
#pragma once

#include <memory>
#include <vector>

#include "engine/rect.h"
#include "engine/resources/texture.h"
#include "engine/scene/camera.h"
#include "engine/scene/environment.h"
#include "engine/scene/node.h"

namespace zrv {

// What the quality levels turn; see also the fade distances of lights and the draw distances of visuals.
struct RenderQuality {
  float scale = 1.0f;  // of the 3D picture; stretched smoothly to its place
  bool sun_shadows = true;
  float shadow_distance = 34.0f;
  bool fxaa = true;
  int samples = 1;  // 2 or 4: smooth edges for small previews
  bool normal_maps = true;
  int lights_a_cell = 8;        // lamps that may reach one place, at most 8
  bool lamp_highlights = true;  // false: only the sun gives highlights
  float detail = 2.0f;          // error that simpler models may show, in pixels
};

class Stage : public Node {
 public:
  // A stage without a picture is drawn into the window.
  explicit Stage(std::string name = {}) : Node(std::move(name)) {}
  // This one is drawn into `picture()`, for controls and materials to show.
  Stage(std::string name, int width, int height);

  std::shared_ptr<Environment> environment = std::make_shared<Environment>();
  RenderQuality quality;
  // What nobody sees through: cubes of one metre, put where they stand. Things behind them aren't drawn.
  std::vector<Transform> walls;
  // Where something lies over the picture, in parts of it.
  std::vector<Rect> covered;
  bool drawing = true;  // off: the world lives on unseen

  Camera* camera() const { return camera_.get(); }
  const TexturePtr& picture() const { return picture_; }
  void set_picture_size(int width, int height);

  std::string_view type_name() const override { return "Stage"; }

 private:
  friend class Camera;
  NodeRef<Camera> camera_;
  TexturePtr picture_;
};

// The camera through which the node's stage is seen. Null when it has none, or the node no stage.
Camera* camera_of(const Node& node);

}  // namespace zrv
