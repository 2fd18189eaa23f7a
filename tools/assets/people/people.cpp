#include "assets/people/people.h"

#include <algorithm>
#include <cmath>
#include <future>
#include <glm/geometric.hpp>

#include "assets/groups.h"
#include "assets/people/cloth.h"
#include "assets/people/shade.h"
#include "assets/people/skeleton.h"
#include "assets/people/weights.h"

namespace zrv::assets {
namespace {

constexpr int ROWS = 16;  // of the body's picture, one for each tone

Image tone_ramps(const Person& person) {
  Image image(64, 32 * ROWS);
  for (int y = 0; y < image.height; ++y) {
    const int tone = y * ROWS / image.height;
    const auto& list = person.colours;
    const std::uint32_t colour = tone == skin ? person.face.skin
                                 : tone == printed
                                     ? list[0]
                                     : list[std::min(static_cast<std::size_t>(tone) - 1, list.size() - 1)];
    for (int x = 0; x < image.width; ++x) {
      const float light = light_of((static_cast<float>(x) + 0.5f) / static_cast<float>(image.width));
      image.set(x, y, glm::vec4(to_stored(to_linear(hex(colour)) * light), 1));
    }
  }
  return image;
}

glm::vec2 uv_of(const Piece& piece, glm::vec3 at, int paint, float open) {
  if (piece.layer == Layer::head) return head_uv(at, paint);
  if (piece.layer == Layer::hair) return hair_uv(open, paint);
  return {std::lerp(0.03f, 0.97f, std::clamp(open, 0.0f, 1.0f)), (static_cast<float>(paint) + 0.5f) / ROWS};
}

// Under a high lamp a nose would draw a moustache below itself: faces are lit as softer shapes than they are.
glm::vec3 normal_at(const Piece& piece, glm::vec3 at) {
  const glm::vec3 exact = slope(piece.shape, at, 0.002f);
  if (piece.layer != Layer::head) return exact;
  const float front = std::clamp((at.z - 0.02f) / 0.04f, 0.0f, 0.7f);
  return glm::normalize(glm::mix(exact, slope(piece.shape, at, 0.02f), front));
}

void add_faces(Mesh& mesh, const Piece& piece, const Shell& shell, const Field& all, bool smooth) {
  Mesh part;
  for (std::size_t f = 0; f < shell.faces.size(); ++f)
    for (const std::uint32_t index : shell.faces[f]) {
      Vertex v;
      v.at = shell.points[index];
      const glm::vec3 out = normal_at(piece, v.at);
      if (smooth) v.normal = out;
      const float open = piece.within ? 0.85f : smooth ? openness(all, v.at, out) : 0.6f;
      v.uv = uv_of(piece, v.at, shell.paint[f], open);
      if (piece.follows)
        piece.follows(v);
      else
        piece.carried.empty() ? bind(v) : hang(v, piece.carried);
      part.triangles.push_back(static_cast<std::uint32_t>(part.vertices.size()));
      part.vertices.push_back(v);
    }
  append(mesh, smooth ? part : shaded(part, 0.7f));
}

// A little of the shoulders comes along, so that no collar shows a gap; deep below the cloth, or it would
// come through when somebody aims.
Piece head_piece(const Person& person) {
  const Fit deep{-0.009f, -0.009f, -0.009f};
  const Field shape = joined({head_shape(person.face), trunk(person.build, deep)}, 0.025f);
  const Weave weave{{{-0.16f, 1.40f, -0.14f}, {0.16f, 1.85f, 0.14f}}, FINE};
  Piece piece = sewn(shape, within({above(1.44f), outside(sleeve_from(0.088f))}), 0, 1390, 0, weave);
  piece.layer = Layer::head;
  split_head(piece.shell);
  paint(piece.shell, below(1.50f), bust_area);
  return piece;
}

// The front of the face is seen from closest.
float face_detail(glm::vec3 at) {
  return at.z > 0.03f && at.y > 1.6f ? 2.2f : 0.7f;
}

// Elbows and knees need rings to bend at; between them tubes are happy with few.
float bend_detail(glm::vec3 at) {
  const auto near = [](float v, float joint, float reach) {
    return std::exp(-std::pow((v - joint) / reach, 2.0f));
  };
  return at.y > 0.9f ? 1 + near(std::abs(at.x), 0.465f, 0.045f) : 1 + near(at.y, 0.50f, 0.055f);
}

// Takes the faces that `Goes` picks out of the shell, and returns them.
template <class Goes>
Shell taken(Shell& shell, const Goes& goes) {
  Shell out{.points = shell.points, .faces = {}, .paint = {}}, rest = out;
  for (std::size_t f = 0; f < shell.faces.size(); ++f) {
    Shell& to = goes(f) ? out : rest;
    to.faces.push_back(shell.faces[f]);
    to.paint.push_back(shell.paint[f]);
  }
  shell = std::move(rest);
  return out;
}

// The skull without what lies deep under the hair: from afar hair is drawn more simply, and the skull would
// come through.
Shell skull_of(Shell& head, const Field& hair) {
  constexpr float DEEP = -0.003f;
  return taken(head, [&](std::size_t f) {
    return std::ranges::all_of(head.faces[f], [&](std::uint32_t p) { return hair(head.points[p]) < DEEP; });
  });
}

}  // namespace

Model model_of(const Person& person) {
  std::vector<Piece> pieces = person.dress(person.build);
  std::vector<Piece> hair = person.hair(bare_head(person.face));
  std::vector<Field> locks{[](glm::vec3) { return 1.0f; }};  // heroes have none
  for (const Piece& p : hair) locks.push_back(p.solid);
  const Field under_hair = joined(std::move(locks));
  for (Piece& p : hair) pieces.push_back(std::move(p));
  pieces.push_back(head_piece(person));

  std::vector<Field> solids;
  for (const Piece& p : pieces)
    if (!p.within) solids.push_back(p.solid);
  const Field all = joined(std::move(solids));

  Model model;
  add_skeleton(model);
  std::array<Surface, 4> surfaces;
  const std::array names{"_body", "_head", "_opacity", "_skull_head"};
  static const Image CLOTH = cloth_picture();
  const int body = model.add(tone_ramps(person)), cloth = model.add(CLOTH),
            face = model.add(head_picture(person.face, pieces.back().shape, all));
  for (std::size_t i = 0; i < 3; ++i)
    surfaces[i].material = model.add(
        Material{.name = person.name + names[i], .roughness = 0.85f, .albedo = i == 0 ? body : face});
  // The game lays the cloth over the clothes; nothing else of a body has a map of its roughness.
  model.materials[static_cast<std::size_t>(surfaces[0].material)].orm = cloth;
  surfaces[3].material = model.add(Material{.name = person.name + names[3],
                                            .colour = {1, 1, 1, 0},
                                            .roughness = 0.85f,
                                            .albedo = face,
                                            .alpha = Material::Alpha::blend});
  for (Piece& p : pieces) {
    simplify(p.shell, p.half ? p.triangles / 2 : p.triangles,
             p.layer == Layer::head ? face_detail : bend_detail);
    if (p.half) p.shell = both_sides(p.shell);
    if (p.layer == Layer::head) {
      name_sides(p.shell);
      Piece bust{.shape = p.shape,
                 .shell = taken(p.shell, [&](std::size_t f) { return p.shell.paint[f] == bust_area; })};
      std::ranges::fill(bust.shell.paint, static_cast<int>(skin));
      add_faces(surfaces[0].mesh, bust, bust.shell, all, true);
      add_faces(surfaces[3].mesh, p, skull_of(p.shell, under_hair), all, true);
    }
    Mesh& mesh = surfaces[static_cast<std::size_t>(p.layer)].mesh;
    add_faces(mesh, p, p.shell, all, true);
    if (p.rim > 0) add_faces(mesh, p, rim(p.shell, p.shape, p.rim), all, false);
  }
  Node node{.name = person.name};
  for (Surface& s : surfaces) node.surfaces.push_back({.mesh = welded(s.mesh), .material = s.material});
  node.skin = 0;
  model.add(std::move(node));
  return model;
}

const std::vector<Model>& all_models() {
  static const std::vector<Model> models = [] {
    std::vector<std::future<Model>> jobs;
    for (const Person& p : people())
      jobs.push_back(std::async(std::launch::async, [&p] { return model_of(p); }));
    std::vector<Model> made;
    for (std::future<Model>& job : jobs) made.push_back(job.get());
    return made;
  }();
  return models;
}

const Model& model_named(std::string_view person) {
  return all_models()[static_cast<std::size_t>(std::ranges::find(people(), person, &Person::name) -
                                               people().begin())];
}

namespace {

// Somebody who stands in for a body that is missing: the tracksuit in a side's colour.
Model runner(const std::string& name, std::uint32_t cloth, std::uint32_t dark) {
  Person person = *std::ranges::find(people(), "Male_Adult_12", &Person::name);
  Model model = model_named(person.name);
  person.colours = {cloth, dark, 0xf0f2f4, 0xf0f2f4, cloth, dark, 0xf0f2f4, 0xf0f2f4, cloth, 0xdfe3e8};
  model.images[0] = tone_ramps(person);
  for (Material& m : model.materials) m.name.replace(0, person.name.size(), name);
  model.nodes.back().name = name;
  return model;
}

// A firefighter: the worker's clothes in sand, with stripes that catch the light.
Model firefighter() {
  Person person = *std::ranges::find(people(), "Male_Adult_10", &Person::name);
  person.name = "firefighter";
  person.colours = {0xbba15d, 0x514733, 0xe3ee90, 0x8f7a44, 0x514733, 0x3a3325,
                    0xe3ee90, 0x15191b, 0x15191b, 0x0d0f10, 0x15191b};
  person.face.cap = 0xd4bb48;
  return model_of(person);
}

}  // namespace

void make_people(Output& out) {
  for (const Person& p : people())
    out.write("Art/Characters/Rocketbox/" + p.name + "/" + p.name + ".glb", model_named(p.name));
  out.write("Art/Characters/block_runner_red.glb", runner("block_runner_red", 0xc23a34, 0x7d2320));
  out.write("Art/Characters/block_runner_blue.glb", runner("block_runner_blue", 0x2f6fb5, 0x1d4775));
  out.write("Art/Characters/firefighter.glb", firefighter());
}

}  // namespace zrv::assets
