// Text that stands in the world: names over heads, signs, figures that float away. Its middle is the node's
// place. The renderer sets it, so nothing here needs fonts.
#pragma once

#include <string>
#include <vector>

#include "engine/rect.h"
#include "engine/scene/material.h"
#include "engine/scene/visual.h"
#include "engine/text/fonts.h"

namespace zrv {

class Text3D : public Visual {
 public:
  explicit Text3D(std::string name = {}, std::string shown = {})
      : Visual(std::move(name)), text(std::move(shown)) {}

  std::string text;
  Font font{.size = 32.0f};
  float pixel_size = 0.005f;  // metres to one unit of the font's size, the outline and the width
  float width = 0.0f;         // longer lines break between words; 0: only at line feeds
  // The text shrinks when it is nearer to the camera than so many metres, so that it never fills the view. A
  // narrower view comes nearer.
  float whole_from = 0.0f;
  Color color{};
  Outline outline;

  Material::Facing facing = Material::Facing::camera;  // fixed: read from +z
  bool one_sided = false;
  bool depth_test = true;  // false: seen through everything, and drawn last
  int priority = 0;        // among blended surfaces; higher is drawn later
  // The text fades before it meets what covers the picture, or another text. Only those that face the camera
  // do.
  bool gives_way = true;

  // The size is guessed from the number of letters; ask Fonts::width for the exact one.
  Box3 bounds() const override;
  Drawn drawn() const override { return Drawn::text; }
  std::string_view type_name() const override { return "Text3D"; }

 protected:
  std::unique_ptr<Node> copy_self() const override { return copy_as<Text3D>(); }
};

// A text as the picture shows it. Lengths are parts of the picture's height.
struct WrittenText {
  const Text3D* text;
  Rect place;
  float line;         // how high its letters are
  std::size_t drawn;  // where whoever asks has it
  float seen = 1.0f;  // how much of it is left
};
// Fades texts that nobody could read: those below `covered`, in parts of the picture, and those that are
// written over each other. What is drawn later stays, then what is nearer to the middle, or larger.
void keep_texts_apart(std::vector<WrittenText>& texts, const std::vector<Rect>& covered, float aspect);

}  // namespace zrv
