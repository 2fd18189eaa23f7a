/*
 * Builds a small world for match tests and drives a match in it. The map, its extras and six
 * made-up hero packages are written as files to a temporary folder and read back through Resources
 * and Content, the way the game reads its own. That content is made once and shared, while each
 * TestMatch has its own match, collects its confirmed events and numbers its commands.
 */
#include "tests/sim/test_match.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "base/files.h"
#include "base/hash.h"
#include "base/json.h"
#include "base/log.h"
#include "base/resources.h"
#include "tests/sim/heroes/glb.h"

namespace zrv {

namespace {

constexpr const char* MAP = R"({
  "schema_version": 1, "id": "block", "title": "Test Yard", "half": [40, 40],
  "zones": [{"at": [-20, 0, 0], "label": "A"}, {"at": [0, 0, 0], "label": "B"}, {"at": [20, 0, 0], "label": "C"}],
  "rpg": [[-5, 0, 35], [5, 0, -35]],
  "spawns": {
    "turf": {
      "red": [[-35, 0, -12], [-35, 0, -8], [-35, 0, -4], [-35, 0, 0], [-35, 0, 4], [-35, 0, 8]],
      "blue": [[35, 0, -12], [35, 0, -8], [35, 0, -4], [35, 0, 0], [35, 0, 4], [35, 0, 8]]
    },
    "ffa": {"all": [[-30, 0, -30], [-10, 0, -30], [10, 0, -30], [30, 0, -30],
                    [-30, 0, 30], [-10, 0, 30], [10, 0, 30], [30, 0, 30]]}
  }
})";
constexpr const char* HEAVY = R"({
  "schema_version": 1, "mounted_mg": [{"at": [0, 0, -20], "yaw": 0}], "belt_mg": [[10, 0, -20]], "armor": [[12, 0, -20]]
})";
constexpr const char* POWERUPS = R"({
  "schema_version": 1, "map": "block",
  "spots": [{"kind": "shoes", "at": [-10, 0, -20]}, {"kind": "dual", "at": [-12, 0, -20]},
            {"kind": "shoes", "at": [-14, 0, -20]}, {"kind": "dual", "at": [-16, 0, -20]}]
})";
// The barrels stand 1, 4 and 5 metres apart along one line, so a test can pick neighbours at
// different distances.
constexpr const char* ENVIRONMENT = R"({
  "barrels": [[20, 0, 20], [21, 0, 20], [25, 0, 20], [30, 0, 20]], "routes": [[[-30, 0, 25], [30, 0, 25]]]
})";
constexpr const char* COVER = R"({
  "schema_version": 1,
  "points": [{"id": 0, "p": [0, 0, 30], "f": [0, -1], "h": "low", "peek": ["over"], "links": []},
             {"id": 1, "p": [10, 0, 30], "f": [0, -1], "h": "high", "peek": ["left", "right"], "links": []}]
})";
constexpr const char* ROUTES = R"({
  "schema_version": 1,
  "nodes": [{"id": 0, "position": [0, 0, 0]}, {"id": 1, "position": [10, 0, 0]}, {"id": 2, "position": [0, 0, 10]}],
  "edges": [[0, 1], [1, 2], [0, 2]]
})";

// Each of the six heroes has another way to attack.
constexpr const char* ABILITIES = R"({
  "ashline": {"kind": "bolt", "range": 20, "speed": 5, "interval_ticks": 30, "damage": 20, "radius": 3},
  "brickline": {"kind": "blast", "range": 20, "speed": 5, "interval_ticks": 30, "damage": 20, "radius": 3},
  "mural": {"kind": "chain", "range": 20, "speed": 5, "interval_ticks": 30, "damage": 20, "radius": 3},
  "nightshift": {"kind": "beam", "range": 20, "speed": 5, "interval_ticks": 30, "damage": 20},
  "switchyard": {"kind": "dash", "range": 6, "speed": 5, "interval_ticks": 30, "damage": 20},
  "undertow": {"kind": "melee", "range": 2.2, "speed": 5, "interval_ticks": 30, "damage": 20}
})";
// The model has a single clip, "all"; the manifests below map all five animation names to it.
constexpr const char* HERO_MODEL = R"({
  "nodes": [{"mesh": 0, "skin": 0}], "skins": [{"joints": [0]}], "animations": [{"name": "all"}]
})";

// Writes a catalogue and, for each hero id, a scene, a sound and a manifest. The id also serves as
// the name and as the key of the ability, so ABILITIES needs an entry for each of ORIGINAL_IDS.
void write_heroes(const std::filesystem::path& folder) {
  const std::string model = glb(*parse_json(HERO_MODEL));
  Json catalogue{{"heroes", Json::array()}, {"abilities", *parse_json(ABILITIES)}};
  for (const std::string_view id : ZrvHeroCatalog::ORIGINAL_IDS) {
    const std::string at = "Art/Heroes/" + std::string(id) + "/";
    const std::string scene = at + "hero.glb", sound = at + "announcement.ogg",
                      manifest = at + "manifest.json";
    catalogue["heroes"].push_back(
        {{"id", id},
         {"name", id},
         {"ability", id},
         {"package_ready", true},
         {"assets", {{"scene", scene}, {"announcement", sound}, {"manifest", manifest}}}});
    // The hashes are taken from the same bytes that are written below. Whoever changes the model
    // or the sound text has to change both places alike.
    const Json package{
        {"permission_record", "ours"},
        {"source_url", "here"},
        {"files",
         {{{"path", scene}, {"sha256", sha256_hex(model)}},
          {{"path", sound}, {"sha256", sha256_hex("a voice")}}}},
        {"animation_player", "Player"},
        {"animations",
         {{"idle", "all"}, {"run", "all"}, {"attack", "all"}, {"enter", "all"}, {"exit", "all"}}}};
    write_file(folder / scene, model);
    write_file(folder / sound, "a voice");
    write_file(folder / manifest, package.dump());
  }
  write_file(folder / "Content" / "heroes.json", catalogue.dump());
}

// The order of the members matters, as they are made in it: the folder gets its name, write()
// fills it while resources is being made, and only then does content read from it.
struct Yard {
  std::filesystem::path folder;
  Resources resources;
  Content content;

  // The uuid keeps the two yards, and test programs running side by side, out of each other's
  // folders.
  explicit Yard(BotMinds minds)
      : folder(std::filesystem::path(testing::TempDir()) / ("zrv-yard-" + make_uuid())),
        resources({write(folder, minds)}),
        content(resources) {}
  ~Yard() { std::filesystem::remove_all(folder); }

  static std::filesystem::path write(const std::filesystem::path& folder, BotMinds minds) {
    // Without this file the bots have no tuning and stand still.
    if (minds == BotMinds::shipped)
      write_file(folder / "Content" / "bots.json", *shipped_resources().read("Content/bots.json"));
    const auto maps = folder / "Content" / "Maps";
    write_file(maps / "maps.json", R"({"maps": ["block"]})");
    write_file(maps / "block.json", MAP);
    write_file(maps / "block.heavy.json", HEAVY);
    write_file(maps / "block.powerups.json", POWERUPS);
    write_file(maps / "block.environment.json", ENVIRONMENT);
    write_file(maps / "block.cover.json", COVER);
    write_file(maps / "block.nav.json", ROUTES);
    write_heroes(folder);
    return folder;
  }
};

}  // namespace

const Content& test_content(BotMinds minds) {
  // The yard is returned as a fresh value and so built right in its static variable. A named local
  // might be copied instead, and the destructor of the first one would delete the folder under the
  // second. The log is captured only while the yard is built.
  const auto make = [](BotMinds wanted) {
    LogCapture missing_catalogues;
    return Yard(wanted);
  };
  // Both yards are made at the first call, whichever is asked for, and stay until the program
  // ends, when their folders are removed.
  static const Yard still = make(BotMinds::none), thinking = make(BotMinds::shipped);
  return minds == BotMinds::none ? still.content : thinking.content;
}

TestMatch::TestMatch(Mode mode, bool active, BotMinds minds) : match(test_content(minds), {.mode = mode}) {
  // The handler holds this object's address, so a TestMatch has to stay where it was made.
  connection_ =
      match.confirmed_event.connect([this](const ConfirmedEvent& event) { events_.push_back(event); });
  if (active) match.phase = Phase::active;
}

// The match picks a spawn point first; place() then moves the fighter to where the test wants it.
// Clearing protection_until lets it be hurt from the first tick.
ZrvActor& TestMatch::add(Team team, const Vec3& at, bool bot) {
  ZrvActor* actor = match.spawn("", team, bot);
  EXPECT_NE(actor, nullptr);
  actor->place(at, Vec3{0.0}, true);
  actor->protection_until = 0;
  actor->yaw = 0.0;
  return *actor;
}

void TestMatch::wall(const Vec3& centre, const Vec3& size) {
  match.arena.world().add({.shape = box_shape(size), .centre = centre});
}

Command TestMatch::command(const ZrvActor& actor) const {
  // The command is for the coming tick, and the fighter's own view, slot and throwable go in so
  // that sending it turns and switches nothing. Call look_at() before this, not after. The
  // sequence is left to act().
  Command command = ZrvRules::command(match.tick + 1, 0);
  command.yaw = actor.yaw;
  command.pitch = actor.pitch;
  command.weapon_slot = actor.weapon_slot;
  command.throwable = actor.throwable;
  return command;
}

// Overwrites the sequence with a rising number shared by all fighters of the test. The match steps
// even when the command was refused, so two fighters can't act in the same tick through this.
bool TestMatch::act(ZrvActor& actor, const Command& given) {
  Command command = given;
  command.sequence = ++sequence_;
  const bool accepted = match.submit(actor.actor_id, command);
  match.step();
  return accepted;
}

void TestMatch::step(int ticks) {
  for (int i = 0; i < ticks; ++i) match.step();
}

// Yaw 0 looks along -z, hence the two minus signs: a point straight ahead at z = -5 gives atan2(0,
// 5) = 0, and one at +x gives minus a quarter turn. Crouching changes the height, so set it first.
void TestMatch::look_at(ZrvActor& actor, const Vec3& point) {
  const Vec3 to = point - (actor.position() + UP * ZrvHeavy::shot_height(actor.crouched));
  actor.yaw = std::atan2(-to.x, -to.z);
  actor.pitch = std::atan2(to.y, std::hypot(to.x, to.z));
}

// Leaves an empty list behind. take<T>() goes through here too, so it also discards the events of
// other types.
std::vector<ConfirmedEvent> TestMatch::take_events() {
  return std::exchange(events_, {});
}

}  // namespace zrv
