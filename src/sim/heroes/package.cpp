#include "sim/heroes/package.h"

#include <algorithm>

#include "base/hash.h"
#include "base/json.h"
#include "base/resources.h"

namespace zrv {

namespace {

constexpr std::string_view FOLDER = "Art/Heroes/";

bool in_folder(std::string_view path) {
  return path.starts_with(FOLDER) && path.find("..") == std::string_view::npos;
}

// Every listed file is there unchanged, the scene and the announcement among them.
bool files_whole(const Json& files, const HeroEntry& hero, const Resources& resources) {
  if (!files.is_array()) return false;
  std::vector<std::string> whole;
  for (const Json& file : files) {
    const auto path = read_text(field(file, "path"), 1);
    const auto digest = read_text(field(file, "sha256"), 64, 64);
    if (!path || !digest || path->find("..") != std::string::npos) return false;
    const auto bytes = resources.read(*path);
    if (!bytes || sha256_hex(*bytes) != *digest) return false;
    whole.push_back(*path);
  }
  const auto listed = [&](const std::string& path) { return std::ranges::find(whole, path) != whole.end(); };
  return listed(hero.scene) && listed(hero.announcement);
}

std::uint32_t word_at(std::string_view bytes, std::size_t at) {
  std::uint32_t word = 0;
  for (std::size_t i = 4; i-- > 0;) word = word << 8 | static_cast<unsigned char>(bytes[at + i]);
  return word;
}

// The description at the front of a binary glTF file.
std::optional<Json> model_description(std::string_view glb) {
  constexpr std::size_t HEADER = 20;
  if (glb.size() < HEADER || !glb.starts_with("glTF") || glb.substr(16, 4) != "JSON") return std::nullopt;
  const std::size_t size = word_at(glb, 12);
  if (size > glb.size() - HEADER) return std::nullopt;
  return parse_json(glb.substr(HEADER, size));
}

const Json& entries(const Json& model, std::string_view key) {
  static const Json NONE = Json::array();
  const Json& list = field(model, key);
  return list.is_array() ? list : NONE;
}

bool has_skinned_body(const Json& model) {
  const bool bones = std::ranges::any_of(entries(model, "skins"),
                                         [](const Json& skin) { return !entries(skin, "joints").empty(); });
  return bones && std::ranges::any_of(entries(model, "nodes"), [](const Json& node) {
           return field(node, "mesh").is_number() && field(node, "skin").is_number();
         });
}

// The game fits the movements of all people to every hero, "zrv/idle" and so on; others come with the model.
bool has_clip(const Json& model, std::string_view name) {
  constexpr std::string_view SHARED = "zrv/";
  if (name.starts_with(SHARED) && std::ranges::count(ZrvHeroCatalog::ROLES, name.substr(SHARED.size())) > 0)
    return true;
  return std::ranges::any_of(entries(model, "animations"),
                             [&](const Json& clip) { return field(clip, "name") == name; });
}

}  // namespace

std::optional<HeroPackage> inspect_package(const HeroEntry& hero, const Resources& resources) {
  if (!in_folder(hero.scene) || !in_folder(hero.announcement) || !in_folder(hero.manifest))
    return std::nullopt;
  const auto manifest = resources.read_json(hero.manifest);
  if (!manifest || !read_text(field(*manifest, "permission_record"), 1) ||
      !read_text(field(*manifest, "source_url"), 1) ||
      !files_whole(field(*manifest, "files"), hero, resources))
    return std::nullopt;

  const auto model = model_description(resources.read(hero.scene).value_or(""));
  const auto player = read_text(field(*manifest, "animation_player"), 1);
  if (!model || !player || !has_skinned_body(*model)) return std::nullopt;
  HeroPackage package{.animation_player = *player};
  for (const std::string_view role : ZrvHeroCatalog::ROLES) {
    const auto clip = read_text(field(field(*manifest, "animations"), role), 1);
    if (!clip || !has_clip(*model, *clip)) return std::nullopt;
    package.animations.emplace(role, *clip);
  }
  return package;
}

}  // namespace zrv
