/*
 * Builds, checks and converts player commands. parse_command takes a JSON record with its fields
 * in any order, read_command takes compact text in one fixed order, and command_record writes the
 * record; all three go through visit_fields. Reading settles presence, type and small ranges,
 * while valid_command judges time, sequence and movement against the server's state. The helpers
 * before it make an idle command, repeat the last one or merge two.
 */
#include "sim/rules/command.h"

#include <charconv>
#include <limits>
#include <type_traits>
#include <utility>

#include "base/json.h"
#include "sim/rules/command_text.h"
#include "sim/rules/numbers.h"

namespace zrv::ZrvRules {

namespace {

// Every field once, for reading and for writing.
template <class C, class Visit>
void visit_fields(C& command, Visit&& visit) {
  // This order is also the order read_command demands, so moving a line changes which texts it
  // accepts.
  visit("sequence", command.sequence);
  visit("tick", command.tick);
  visit("view_tick", command.view_tick);
  visit("move_x", command.move_x);
  visit("move_y", command.move_y);
  visit("yaw", command.yaw);
  visit("pitch", command.pitch);
  visit("fire", command.fire);
  visit("aim", command.aim);
  visit("reload", command.reload);
  visit("jump", command.jump);
  visit("sprint", command.sprint);
  visit("interact", command.interact);
  visit("weapon_slot", command.weapon_slot);
  visit("call_in", command.call_in);
  visit("grenade", command.grenade);
  visit("medkit", command.medkit);
  visit("view_mode", command.view_mode);
}
// Must equal the number of visits above, or parse_command refuses every record.
constexpr std::size_t REQUIRED_FIELDS = 18;

struct Reader {
  const Json& record;
  // Once false it stays false; reading goes on, and the caller drops the whole command at the end.
  bool ok = true;

  const Json* find(const char* name) {
    const auto at = record.find(name);
    if (at == record.end()) ok = false;
    return at == record.end() ? nullptr : &*at;
  }
  void operator()(const char* name, std::int64_t& out) {
    const Json* value = find(name);
    const auto number = value ? whole(*value) : std::nullopt;
    if (!number)
      ok = false;
    else
      out = *number;
  }
  void operator()(const char* name, int& out) {
    // If the read fails, number stays 0 and ok is already false, so that 0 is not mistaken for a
    // value.
    std::int64_t number = 0;
    (*this)(name, number);
    if (number > 3)
      ok = false;
    else
      out = static_cast<int>(number);
  }
  template <class E>
    requires std::is_enum_v<E>
  void operator()(const char* name, E& out) {
    std::int64_t place = 0;
    (*this)(name, place);
    // An enum travels as its place: if rows_of gives 5, then 0 to 4 pass and 5 is refused.
    if (place >= static_cast<std::int64_t>(rows_of(E())))
      ok = false;
    else
      out = static_cast<E>(place);
  }
  void operator()(const char* name, double& out) {
    const Json* value = find(name);
    if (!value || !value->is_number())
      ok = false;
    else
      out = value->get<double>();
  }
  void operator()(const char* name, bool& out) {
    const Json* value = find(name);
    if (!value || !value->is_boolean())
      ok = false;
    else
      out = value->get<bool>();
  }
};

// Walks through the text without copying it, so the text must outlive the reader. After the first
// mismatch take, next and done all answer false, and the output may be half filled.
class TextReader {
 public:
  explicit TextReader(std::string_view text) : rest_(text) {}

  // False once something else stands there.
  bool take(std::string_view expected) {
    ok_ = ok_ && rest_.starts_with(expected);
    if (ok_) rest_.remove_prefix(expected.size());
    return ok_;
  }
  // Only looks ahead: a miss here is no failure, which is what optional fields need.
  bool next(std::string_view expected) { return ok_ && rest_.starts_with(expected); }
  bool done() const { return ok_ && rest_.empty(); }

  template <class T>
  void operator()(const char* name, T& out) {
    // The first field has no comma before it. For {"sequence":5,"tick":9 the brace is taken
    // outside, then the quote, the name, the quote with its colon, and the number; the next field
    // begins with a comma.
    take(std::exchange(first_, false) ? R"(")" : R"(,")");
    take(name);
    take(R"(":)");
    if (ok_) read(out);
  }

 private:
  void read(bool& out) {
    // Anything but "true" has to be "false", or take fails.
    out = next("true");
    take(out ? "true" : "false");
  }
  void read(double& out) { number(out, -MAX_REAL, MAX_REAL); }
  void read(std::int64_t& out) { number(out, std::int64_t{0}, MAX_WHOLE); }
  void read(int& out) { number(out, 0, 3); }
  template <class E>
    requires std::is_enum_v<E>
  void read(E& out) {
    int place = 0;
    number(place, 0, static_cast<int>(rows_of(E())) - 1);
    out = static_cast<E>(place);
  }
  template <class Number>
  void number([[maybe_unused]] Number& out, [[maybe_unused]] Number min, [[maybe_unused]] Number max) {
#ifdef __cpp_lib_to_chars  // the browser's library can't read reals with it
    const char* const begin = rest_.data();
    const char* const end = begin + rest_.size();
    const char* const digit = next("-") ? begin + 1 : begin;
    // from_chars would also read "inf" and "nan" as reals; asking for a digit after the optional
    // minus keeps them out.
    const bool plain = digit < end && *digit >= '0' && *digit <= '9';
    const auto [after, error] = std::from_chars(begin, end, out);
    // The value must fit its range too; out may have been overwritten even when this fails.
    ok_ = ok_ && plain && error == std::errc() && out >= min && out <= max;
    if (ok_) rest_.remove_prefix(static_cast<std::size_t>(after - begin));
#else
    // Here each text fails at its first number, so read_command gives nothing and commands have to
    // come through parse_command.
    ok_ = false;
#endif
  }

  static constexpr double MAX_REAL = std::numeric_limits<double>::max();
  std::string_view rest_;
  bool first_ = true;
  bool ok_ = true;
};

}  // namespace

Command command(std::int64_t tick, std::int64_t sequence) {
  // Both optional fields are set, so command_record will write them.
  return {.tick = tick,
          .view_tick = tick,
          .sequence = sequence,
          .crouch = false,
          .throwable = Throwable::grenade};
}

Command held(const Command& last, std::int64_t tick) {
  Command again = last;
  again.tick = tick;
  // A repeated command must not repeat single presses: one jump or call-in would otherwise fire
  // again on each held tick. Movement and sequence stay as they were.
  again.jump = again.reload = again.interact = false;
  again.call_in = CallIn::none;
  return again;
}

// Carries the presses of an earlier command into a later one, so they aren't lost when the two are
// merged. Movement and view come from the later one, and so does its call-in if it has one: snitch
// followed by homies gives homies.
Command with_presses(Command command, const Command& earlier) {
  command.fire |= earlier.fire;
  command.jump |= earlier.jump;
  command.reload |= earlier.reload;
  command.interact |= earlier.interact;
  command.grenade |= earlier.grenade;
  command.medkit |= earlier.medkit;
  if (command.call_in == CallIn::none) command.call_in = earlier.call_in;
  return command;
}

bool valid_command(const Command& c, std::int64_t server_tick, std::int64_t previous_sequence) {
  const auto wire = [](std::int64_t value) { return value >= 0 && value <= MAX_WHOLE; };
  if (c.weapon_slot < 0 || c.weapon_slot > 3) return false;
  if (!wire(c.sequence) || !wire(c.tick) || !wire(c.view_tick) || c.view_tick > c.tick) return false;
  // Must rise strictly: after 7, an 8 passes and a second 7 is refused, so no command counts
  // twice.
  if (c.sequence <= previous_sequence) return false;
  // Both ends of the window are allowed.
  if (c.tick < server_tick - COMMAND_LATE_TICKS || c.tick > server_tick + COMMAND_EARLY_TICKS) return false;
  // Written so that a NaN fails too.
  return std::abs(c.move_x) <= 1.0 && std::abs(c.move_y) <= 1.0 && std::abs(c.pitch) <= MAX_PITCH &&
         std::abs(c.yaw) <= PI;
}

std::optional<Command> parse_command(const Json& value) {
  if (!value.is_object()) return std::nullopt;
  Command result;
  Reader read{value};
  visit_fields(result, read);
  std::size_t optional_fields = 0;
  if (const auto at = value.find("crouch"); at != value.end()) {
    ++optional_fields;
    if (!at->is_boolean()) return std::nullopt;
    result.crouch = at->get<bool>();
  }
  if (value.contains("throwable")) {
    ++optional_fields;
    // The optional is filled before the value is read; a bad value clears read.ok and the whole
    // command is dropped.
    read("throwable", result.throwable.emplace());
  }
  // The size shows up unknown members: with crouch 19 are expected, so a record with one more has
  // 20 and is refused.
  if (!read.ok || value.size() != REQUIRED_FIELDS + optional_fields) return std::nullopt;
  return result;
}

std::optional<Command> read_command(std::string_view text) {
  Command result;
  TextReader read(text);
  read.take("{");
  visit_fields(result, read);
  // The optional fields may be absent, but crouch has to come before throwable.
  if (read.next(R"(,"crouch")")) read("crouch", result.crouch.emplace());
  if (read.next(R"(,"throwable")")) read("throwable", result.throwable.emplace());
  read.take("}");
  // Text left over after the closing brace is refused as well.
  return read.done() ? std::optional(result) : std::nullopt;
}

Json command_record(const Command& command) {
  Json record = Json::object();
  visit_fields(command, [&](const char* name, const auto& value) {
    // Enums are written as numbers because that is how Reader expects them.
    if constexpr (std::is_enum_v<std::decay_t<decltype(value)>>)
      record[name] = static_cast<int>(value);
    else
      record[name] = value;
  });
  // An unset optional is left out, not written as null, which parse_command would refuse.
  if (command.crouch) record["crouch"] = *command.crouch;
  if (command.throwable) record["throwable"] = static_cast<int>(*command.throwable);
  return record;
}

}  // namespace zrv::ZrvRules
