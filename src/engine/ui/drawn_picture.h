// A canvas that becomes a picture for materials and controls: the screen of a phone in somebody's hand.
#pragma once

#include <functional>
#include <utility>

#include "engine/scene/node.h"
#include "engine/ui/canvas.h"

namespace zrv {

class DrawnPicture : public Node {
 public:
  // `draw` is called before each frame that shows it; one unit is one pixel, and nothing is drawn yet.
  DrawnPicture(std::string name, int width, int height, std::function<void(Canvas&)> draw)
      : Node(std::move(name)), picture_(std::make_shared<Texture>(width, height)), draw_(std::move(draw)) {}

  bool drawing = true;  // off: the picture stays as it is
  // Each is drawn once although it is off: the first time stops a frame on some devices.
  bool due() const { return drawing || !drawn_; }
  const TexturePtr& picture() const { return picture_; }
  void draw(Canvas& canvas) const {
    draw_(canvas);
    drawn_ = true;
  }

  std::string_view type_name() const override { return "DrawnPicture"; }

 protected:
  std::unique_ptr<Node> copy_self() const override { return nullptr; }

 private:
  TexturePtr picture_;
  std::function<void(Canvas&)> draw_;
  mutable bool drawn_ = false;
};

}  // namespace zrv
