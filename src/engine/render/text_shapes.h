// Where the letters of texts in the world stand. Worked out once for each text, as long as it stays the same.
#pragma once

#include <string>
#include <unordered_map>
#include <vector>

#include "engine/scene/text3d.h"

namespace zrv {

// Around the text's middle, y upwards, in units of the font's size.
struct TextShape {
  struct Letter {
    Vec2f middle, size;
    Vec2f place, extent;  // in parts of the atlas; its rows go down
  };
  std::vector<Letter> letters;
  Box3 box;
};

class TextShapes {
 public:
  explicit TextShapes(const Fonts& fonts) : fonts_(fonts) {}

  // Valid until the next call.
  const TextShape& of(const Text3D& text);
  // Forgets texts that are no longer drawn. Call it once a frame.
  void drop_unused();
  const TexturePtr& atlas() const { return fonts_.field_atlas(); }

 private:
  struct Entry {
    std::string text;
    Font font;
    float width = 0.0f;
    TextShape shape;
    int idle = 0;  // frames
  };
  TextShape set(const Text3D& text) const;

  const Fonts& fonts_;
  std::unordered_map<const Text3D*, Entry> entries_;  // the key is never followed
};

}  // namespace zrv
