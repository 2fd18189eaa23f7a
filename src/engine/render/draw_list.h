// Everything one stage shows in one frame, sorted for few draw calls. Made without OpenGL.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <unordered_map>
#include <vector>

#include "engine/math.h"
#include "engine/render/frustum.h"
#include "engine/render/light_grid.h"
#include "engine/render/sun_shadow.h"
#include "engine/render/text_shapes.h"
#include "engine/scene/light.h"
#include "engine/scene/mesh_node.h"
#include "engine/scene/stage.h"

namespace zrv {

class Skeleton;

// One drawn copy of a surface, as the vertex shader reads it. Colours are linear.
struct DrawInstance {
  DrawInstance() = default;
  explicit DrawInstance(const Transform& at) {
    const Mat3 basis = glm::transpose(at.basis);
    for (int i = 0; i < 3; ++i) rows[static_cast<std::size_t>(i)] = Vec4f(basis[i], at.origin[i]);
  }

  std::array<Vec4f, 3> rows{};  // of the transform
  Vec4f color{0.0f};
  Vec4f surface{0.0f};   // metallic, roughness, clear coat, 1 or, when solid, 2; negative when mirrored
  Vec4f emission{0.0f};  // w: 1 when the vertices' colours count
  Vec4f value{0.0f};     // MeshNode::instance_value
};

// The copies that one draw call takes.
struct Batch {
  MeshPtr mesh;
  std::size_t surface = 0;
  std::size_t detail = 0;  // 0: whole, then simpler
  MaterialPtr material;    // null in shadow maps
  int pose = -1;           // which of DrawList::poses moves it; -1: rigid
  bool mirrored = false;
  bool blended = false;
  float depth = 0.0f;     // metres from the camera to the nearest
  std::size_t first = 0;  // in DrawList::instances
  std::size_t count = 0;
  Parts parts{};            // none: all of it
  bool one_sided = true;    // in shadow maps
  bool before_all = false;  // see Node3D
};

// What wet ground mirrors: the world upside down, in a picture so much smaller.
inline const Mat4 UPSIDE_DOWN{Vec4f(1, 0, 0, 0), Vec4f(0, -1, 0, 0), Vec4f(0, 0, 1, 0), Vec4f(0, 0, 0, 1)};
inline constexpr float REFLECTION_SCALE = 0.2f;

class DrawList {
 public:
  // Without fonts no text is shown.
  explicit DrawList(const Fonts* fonts = nullptr);

  struct Sun {
    Vec3f to_sun{0.0f, 1.0f, 0.0f};
    Vec3f light{0.0f};
    bool shadows = false;
  };

  // Fills the lists. `last_shadow`: the stage's `sun_shadow` of the frame before, if its maps are still
  // there.
  void build(const Stage& stage, const Camera& camera, Vec2i picture, const SunShadow* last_shadow = nullptr);

  // Fills only `opaque` and `reflected`, with one triangle of everything below the node, shown or not, as the
  // stage would draw it.
  void build_samples(const Node& things, const Stage& stage);

  std::vector<Batch> opaque;     // nearest first
  std::vector<Batch> blended;    // by priority, then farthest first; last what is seen through everything
  std::vector<Batch> reflected;  // in wet ground, see Reflected; as they stand, not upside down
  std::array<std::vector<Batch>, 2> shadows;
  std::vector<DrawInstance> instances;
  std::vector<std::vector<Transform>> poses;
  LightGrid lamps;
  std::optional<Sun> sun;
  SunShadow sun_shadow;
  int objects = 0;
  float pixels = 1.0f;  // that a metre covers at a distance of one metre

 private:
  struct Key {
    std::uint32_t mesh, surface, detail, look;
    int pose;
    bool mirrored;
    bool before_all = false;
    bool operator==(const Key&) const = default;
  };
  struct KeyHash {
    std::size_t operator()(const Key& k) const {
      return k.mesh * 0x9e3779b1u ^ (k.surface * 4 + k.detail) * 0x85ebca6bu ^ k.look * 0xc2b2ae35u ^
             static_cast<std::uint32_t>(k.pose * 2 + (k.mirrored ? 1 : 0)) * 0x27d4eb2fu;
    }
  };
  struct Group {
    Batch batch;
    std::vector<DrawInstance> instances;
  };
  using Groups = std::unordered_map<Key, Group, KeyHash>;
  struct Blended {
    Batch batch;
    std::uint32_t look;
    Box3 place;                // in the picture
    std::size_t first, count;  // in blended_instances_
  };

  void find_sun(const Stage& stage);
  struct View;
  void walk(const Node& node, const Transform& above, const View& view);
  void add_light(const Light& light, const Transform& world, const View& view);
  void add_mesh(const MeshNode& node, const Transform& world, const View& view);
  void add_text(const Text3D& text, const Transform& world, const View& view);
  const MaterialPtr& text_material(const Text3D& text);
  void fade_texts(const Stage& stage, const Camera& camera);
  // How one copy of a mesh differs from the others.
  struct Copy {
    Color tint{};
    float alpha = 1.0f;
    float roll = 0.0f;
    Vec4f value{0.0f};
  };
  void add_copy(const MeshNode& node, const Transform& world, const Copy& copy, const View& view);
  bool is_hidden(const MeshNode& node, const Box3& box, const View& view) const;
  void add_reflected(const MeshNode& node, const Transform& world, const Copy& copy, const View& in_ground);
  void add_surface(const MeshPtr& mesh, std::size_t surface, const MaterialPtr& worn, const Transform& world,
                   const Copy& copy, int pose, const View& view);
  void add_to_shadows(const MeshNode& node, const Transform& world, const Box3& box, int pose,
                      const View& view);
  int pose_of(const MeshNode& node);
  std::uint32_t look_of(const MaterialPtr& material);
  void add_shadow(std::size_t map, const MeshPtr& mesh, std::size_t surface, const MaterialPtr& worn,
                  const Transform& world, int pose, const View& view);
  void collect(Groups& groups, std::vector<Batch>& into);
  static bool share_a_call(const Blended& a, const Blended& b);
  static bool order_shows(const std::vector<const Blended*>& call, const Blended& next);
  void collect_blended();

  NodeRef<Light> sun_light_;
  bool before_all_ = false;  // of the node that is being looked at
  Groups groups_;
  Groups reflected_groups_;
  std::array<Groups, 2> shadow_groups_;
  std::vector<Blended> see_through_;
  std::vector<DrawInstance> blended_instances_;
  std::optional<TextShapes> texts_;
  std::vector<MaterialPtr> text_materials_;
  std::vector<WrittenText> written_;
  std::vector<Lamp> found_lamps_;
  std::unordered_map<const Material*, std::uint32_t> looks_;
  std::vector<MaterialPtr> distinct_looks_;
  std::vector<std::pair<const Skeleton*, const Skin*>> pose_owners_;
};

}  // namespace zrv
