/*
 * Plans, instances and bakes four box-shaped buildings. plan() lists the pieces of one building as
 * plain data, make_group() sorts them into one instanced node for each slot, and build() joins the
 * four groups under the first, counts the budget, hashes the geometry and keeps the report and the
 * baked model until another tier is asked for. Colours travel with the pieces, so four white
 * materials serve all the buildings.
 */
#include "client/world/street_dressing.h"

#include <algorithm>
#include <cstring>
#include <numbers>

#include "base/hash.h"
#include "client/world/facade_meshes.h"

namespace zrv {
namespace {

// The numbers index SLOTS, meshes_ and materials_, so a slot moved here must move in SLOTS and in
// the constructor too.
enum Slot : std::size_t { BRICK, DARK, TRIM, PAINT };

constexpr std::array<std::uint32_t, 4> BRICKS{0xa06450, 0x82604c, 0x99574d, 0xb07c60};
constexpr std::array<std::uint32_t, 4> PAINTS{0x2b6665, 0x3c4a5b, 0x723f43, 0x65704a};
constexpr std::array<std::uint32_t, 4> ROOFS{0x485052, 0x555049, 0x434e58, 0x515d53};
constexpr Color WHITE{};

Color lighter(std::uint32_t hex, float t) {
  return mix(Color::hex(hex), WHITE, t);
}

// Adds pieces to a building's plan by their places on a face.
class Planner {
 public:
  explicit Planner(std::vector<ZrvStreetDressing::Piece>& pieces) : pieces_(pieces) {}

  // Sets the frame for the pieces that follow, so it has to come before the first add(). The first
  // two sides look along z and are 12 wide, 5 from the centre; the other two look along x and are
  // 10 wide, 6 from it. The axes are right, up and outward: for outward (0, 0, 1) the cross
  // product gives (1, 0, 0).
  void face(int side) {
    const Vec3f outward = ZrvStreetDressing::OUTWARD[static_cast<std::size_t>(side)];
    axes_ = Mat3(glm::cross(Vec3f(0, 1, 0), outward), Vec3f(0, 1, 0), outward);
    width = side < 2 ? 12.0f : 10.0f;
    distance_ = side < 2 ? 5.0f : 6.0f;
  }

  // `at`: along the face, up, and inwards from its plane.
  void add(std::string_view kind, Slot slot, const Vec3f& at, const Vec3f& size, const Color& color,
           float tilt = 0.0f) {
    // The size scales the piece's own axes after the tilt, so a tilted awning is not sheared. A
    // larger at.z goes deeper into the wall: on side 0 a window frame with 0.2 is centred at z =
    // 4.8.
    const Mat3 turned = axes_ * turn(0.0f, tilt);
    const Mat3 sized(turned[0] * size.x, turned[1] * size.y, turned[2] * size.z);
    pieces_.push_back({kind,
                       slot,
                       {sized, axes_ * Vec3f(at.x, at.y, distance_ - at.z)},
                       color,
                       kind == "window_crossbar" || kind == "roof_vent"});
  }

  float width = 0.0f;

 private:
  std::vector<ZrvStreetDressing::Piece>& pieces_;
  Mat3 axes_{1.0f};
  float distance_ = 0.0f;
};

// Heights count from the building's middle. Windows and shop fronts follow the width of the face,
// so a window is 2.4 wide on a 12 wide side and 2 on a 10 wide one, while the door keeps its size.
// Glass measures 0.92 of its frame, as in 0.184 / 0.2 and 1.564 / 1.7: change both together.
void plan_face(Planner& p, std::size_t building, const Color& cream, bool medium) {
  const float w = p.width, door = building % 2 == 0 ? -0.7f : 0.7f;
  const Color paint = Color::hex(PAINTS[building]);
  for (const float column : {-w / 4, w / 4}) {
    p.add("window_frame", TRIM, {column, 1.5f, 0.2f}, {0.2f * w, 1.7f, 0.4f}, cream);
    p.add("opaque_glass", DARK, {column, 1.5f, 0.35f}, {0.184f * w, 1.564f, 0.04f}, WHITE);
    p.add("window_sill", PAINT, {column, 0.62f, 0.12f}, {0.22f * w, 0.1f, 0.24f}, cream);
    if (medium) p.add("window_crossbar", PAINT, {column, 1.5f, 0.24f}, {0.184f * w, 0.075f, 0.08f}, cream);
  }
  p.add("storefront_frame", TRIM, {0, -1.675f, 0.1f}, {0.6f * w, 2.25f, 0.2f}, cream);
  p.add("opaque_storefront", DARK, {0, -1.675f, 0.35f}, {0.552f * w, 2.07f, 0.04f}, WHITE);
  p.add("closed_door", PAINT, {door, -1.675f, 0.035f}, {1.08f, 1.94f, 0.03f}, mix(paint, WHITE, 0.12f));
  p.add("storefront_mullion", PAINT, {door + 0.6f, -1.675f, 0.1f}, {0.075f, 2.07f, 0.1f}, cream);
  p.add("door_handle", PAINT, {door + 0.32f, -1.7f, 0.006f}, {0.075f, 0.3f, 0.012f}, Color::hex(0xb9b3a0));
  p.add("signboard", PAINT, {0, 0.35f, 0.055f}, {0.68f * w, 0.52f, 0.03f}, paint);
  p.add("sloped_awning", PAINT, {0, -0.38f, 0.4f}, {0.66f * w, 0.07f, 0.78f}, mix(paint, WHITE, 0.15f),
        0.55f);
}

// Everything that decides how the facades look, as bytes.
void write(std::string& out, const void* data, std::size_t size) {
  out.append(static_cast<const char*>(data), size);
}

}  // namespace

const std::array<Vec3f, 4> ZrvStreetDressing::CENTERS{
    {{-18, 3, 12}, {18, 3, 12}, {-18, 3, -12}, {18, 3, -12}}};
const std::array<Vec3f, 4> ZrvStreetDressing::OUTWARD{{{0, 0, 1}, {0, 0, -1}, {1, 0, 0}, {-1, 0, 0}}};

ZrvStreetDressing::ZrvStreetDressing() {
  const MeshPtr box = facade_box();
  meshes_ = {facade_shell(), box, facade_frame(), box};
  for (std::size_t slot = 0; slot < SLOTS.size(); ++slot)
    materials_[slot] = slot == DARK ? plain_material(WHITE, 0.2f, 0.3f) : plain_material(WHITE, 0.0f, 0.88f);
  materials_[DARK]->texture = authored_glazing();
}

std::vector<ZrvStreetDressing::Piece> ZrvStreetDressing::plan(int building, QualityTier tier) {
  const auto i = static_cast<std::size_t>(building);
  const bool medium = tier == QualityTier::medium;
  const Color cream = mix(Color::hex(0xd0c5a9), Color::hex(0xaab1ac), 0.12f * static_cast<float>(building));
  std::vector<Piece> pieces{{"closed_opaque_shell", BRICK, {}, Color::hex(BRICKS[i])}};
  Planner p(pieces);
  for (int side = 0; side < 4; ++side) {
    p.face(side);
    plan_face(p, i, cream, medium);
  }
  // Instances keep the plan's order and the signature hashes them in it, so moving this into the
  // loop above would change the signature though the same pieces stand in the same places.
  for (int side = 0; side < 4; ++side) {
    p.face(side);
    p.add("storefront_transom", PAINT, {0, -0.64f, 0.035f}, {0.55f * p.width, 0.075f, 0.04f}, cream);
  }
  // The ring lies flat; its depth is the height of the course.
  const auto ring = [&](std::string_view kind, float height, const Color& color) {
    const Mat3 flat = turn(0.0f, -std::numbers::pi_v<float> / 2.0f);
    pieces.push_back(
        {kind, TRIM, {Mat3(flat[0] * 12.0f, flat[1] * 10.0f, flat[2] * 0.2f), {0, height, 0}}, color});
  };
  ring("roof_cornice", 2.9f, cream);
  ring("base_course", -2.9f, cream.scaled(0.84f));
  const auto on_roof = [&](std::string_view kind, const Vec3f& at, const Vec3f& size, const Color& color,
                           bool optional) {
    pieces.push_back({kind, PAINT, Transform(at, NO_ROTATION, size), color, optional});
  };
  on_roof("roof_cap", {0, 2.73f + 0.003f * static_cast<float>(building), 0}, {11.84f, 0.04f, 9.84f},
          Color::hex(ROOFS[i]), false);
  if (medium)
    for (const auto& [x, z] : {std::pair(-3.4f, 0.7f), std::pair(3.4f, 0.7f)})
      on_roof("roof_vent", {x, 2.87f, z}, {0.8f, 0.2f, 1.0f}, lighter(ROOFS[i], 0.2f), true);
  return pieces;
}

std::unique_ptr<Node3D> ZrvStreetDressing::make_group(int building, const std::vector<Piece>& pieces) const {
  auto group = std::make_unique<Node3D>("ReplacementGroup" + std::to_string(building));
  for (std::size_t slot = 0; slot < SLOTS.size(); ++slot) {
    auto& node = group->add<Instances>("Slot_" + std::string(SLOTS[slot]), meshes_[slot], materials_[slot]);
    node.cast_shadow = false;
    // The optional pieces go behind the others, so the first "zrv_low_instance_count" instances
    // are the low tier's whole set. At medium the paint slot holds 33 and then 10 more: two
    // crossbars on each of four faces and two roof vents.
    for (const bool optional : {false, true}) {
      for (const Piece& piece : pieces)
        if (piece.slot == slot && piece.optional == optional)
          node.instances.push_back({piece.place, piece.color});
      if (!optional) node.tags.set("zrv_low_instance_count", node.instances.size());
    }
  }
  return group;
}

const ZrvStreetDressing::Report& ZrvStreetDressing::build(QualityTier tier) {
  // The reference handed out points into report_, so building for another tier replaces what
  // earlier callers hold.
  if (report_ && report_->tier == tier) return *report_;
  Report report{
      .tier = tier, .buildings = {}, .budget = {.materials = 4, .base_meshes = 3}, .geometry_signature = {}};
  std::string bytes;
  std::unique_ptr<Node3D> root;
  for (int i = 0; i < 4; ++i) {
    const auto at = static_cast<std::size_t>(i);
    report.buildings[at] = plan(i, tier);
    auto group = make_group(i, report.buildings[at]);
    // The other groups become children of the first, so they are placed relative to it: building 3
    // gets (18, 3, -12) - (-18, 3, 12) = (36, 0, -24).
    group->set_position(i == 0 ? CENTERS[0] : CENTERS[at] - CENTERS[0]);
    write(bytes, &group->transform, sizeof(Transform));
    ++report.budget.nodes;
    for (const Instances* node : group->all<Instances>()) {
      const auto count = static_cast<int>(node->instances.size());
      ++report.budget.nodes;
      ++report.budget.batches;
      report.budget.instances += count;
      report.budget.triangles += count * static_cast<int>(node->mesh->triangle_count());
      // Instances are hashed with place and colour, so a new tint changes the signature as well.
      write(bytes, node->instances.data(), node->instances.size() * sizeof(Instances::Instance));
      const Surface& shape = node->mesh->surfaces[0];
      write(bytes, shape.vertices.data(), shape.vertices.size() * sizeof(Vertex));
    }
    if (root)
      root->adopt(std::move(group));
    else
      root = std::move(group);
  }
  report.geometry_signature = sha256_hex(bytes);
  baked_ = bake_model(*root);
  return report_.emplace(std::move(report));
}

ModelPtr ZrvStreetDressing::bake_scene() {
  if (!baked_) build();
  return baked_;
}

}  // namespace zrv
