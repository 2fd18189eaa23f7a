// Reads records as their fields() list them. One wrong value spoils the whole record.
#pragma once

#include <array>
#include <charconv>
#include <cmath>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "base/json.h"
#include "base/names.h"
#include "sim/rules/numbers.h"
#include "sim/rules/side.h"
#include "sim/wire/fields.h"

namespace zrv {

// A fields() or columns() function calls this object once for each member, and each call adds its
// result to ok_. Nested records get a reader of their own, whose result goes back through read().
// Callers must ask ok() at the end, as no call reports a failure by itself.
class RecordReader {
 public:
  // Makes Of<> give the record without const, so that fields() can fill it.
  static constexpr bool WRITES = false;
  explicit RecordReader(const Json& record) : record_(record) {}

  // False from the first wrong value on; what was read is worthless then.
  bool ok() const { return ok_; }

  template <class T>
  void operator()(std::string_view key, T& out, Range range = {}, Range entries = {}) {
    const Json* value = find(key);
    ok_ = ok_ && value && read(*value, out, range, entries);
  }
  // A missing one leaves `out` as it is.
  template <class T>
  void optional(std::string_view key, T& out, Range range = {}, Range entries = {}) {
    const Json* value = find(key);
    ok_ = ok_ && (!value || read(*value, out, range, entries));
  }
  // The usual value is ignored here, so the record must already hold it when the member is
  // missing. type_identity_t keeps that argument out of the deduction of T, which comes from `out`
  // alone.
  template <class T>
  void sparse(std::string_view key, T& out, std::type_identity_t<T>, Range range = {}) {
    optional(key, out, range);
  }
  template <MayBeEmpty T>
  void sparse(std::string_view key, T& out, Range range = {}, Range entries = {}) {
    optional(key, out, range, entries);
  }
  template <class T>
  void column(T& out, Range range = {}) {
    // The bounds test must stand before the access to the entry. A list that is too short thus
    // fails here, one that is too long in read().
    ok_ = ok_ && next_ < record_.size() && read(record_[next_], out, range, {});
    ++next_;
  }
  void constant(std::string_view key, std::string_view expected) {
    const Json* value = find(key);
    // A value that isn't text is unequal as well, and so refused.
    ok_ = ok_ && value && *value == expected;
  }
  // For records that allow no further members.
  void members(std::size_t count) { ok_ = ok_ && record_.size() == count; }

 private:
  // Members come in the order in which they are read, as a rule, so each search starts where the last ended.
  const Json* find(std::string_view key) {
    if (!record_.is_object()) return nullptr;
    const auto members = record_.get_ref<const Json::object_t&>().begin();
    const std::size_t count = record_.size();
    // Goes round the members once at most: with five members and next_ at 3 it looks at 3, 4, 0,
    // 1, 2. Members in another order are still found, only more slowly. An empty object never
    // enters the loop, so there is no division by zero.
    for (std::size_t i = 0; i < count; ++i) {
      const std::size_t at = (next_ + i) % count;
      if (members[at].first != key) continue;
      // May equal count after the last member; the remainder above brings it back to 0. A key that
      // isn't found leaves next_ where it was.
      next_ = at + 1;
      return &members[at].second;
    }
    return nullptr;
  }

  static bool read(const Json& value, bool& out, Range, Range) {
    if (!value.is_boolean()) return false;
    out = value.get<bool>();
    return true;
  }
  static bool read(const Json& value, double& out, Range, Range) {
    if (!value.is_number()) return false;
    out = value.get<double>();
    // A number too great for a double must not get through as infinity.
    return std::isfinite(out);
  }
  static bool read(const Json& value, std::string& out, Range length, Range) {
    if (!value.is_string()) return false;
    out = value.get_ref<const std::string&>();
    // The length is in bytes, not in characters.
    return within(out.size(), length);
  }
  static bool read(const Json& value, Vec3& out, Range, Range) {
    const auto vector = ZrvRules::vector(value);
    if (vector) out = *vector;
    return vector.has_value();
  }
  static bool read(const Json& value, Side& out, Range, Range) {
    const auto side = value.is_string() ? Side::parse(value.get_ref<const std::string&>()) : std::nullopt;
    if (side) out = *side;
    return side.has_value();
  }
  template <class T>
  static bool read(const Json& value, T& out, Range range, Range) {
    // Integers must be whole and in range before the cast to T, so the range given should fit T.
    if constexpr (std::is_integral_v<T>) {
      const auto number = ZrvRules::whole(value, range.min, range.max);
      if (number) out = static_cast<T>(*number);
      return number.has_value();
    } else if constexpr (std::is_enum_v<T> && !HasNames<T>) {
      const auto place = ZrvRules::whole(value, range.min, range.max);
      if (place && static_cast<std::size_t>(*place) < rows_of(T())) out = static_cast<T>(*place);
      return place.has_value();
    } else if constexpr (std::is_enum_v<T>) {
      const auto named = value.is_string() ? from_text<T>(value.get_ref<const std::string&>()) : std::nullopt;
      if (named) out = *named;
      // A known name can still be refused by its place: under RED_OR_BLUE a team at place 0 fails.
      return named && within(static_cast<std::size_t>(*named), range);
    } else {
      RecordReader reader(value);
      // A record with a columns() function travels as a list and must be used up to its last
      // entry. One with fields() travels as an object, where further members are ignored unless it
      // calls members().
      if constexpr (requires { columns(reader, out); }) {
        if (!value.is_array()) return false;
        columns(reader, out);
        return reader.ok_ && reader.next_ == value.size();
      } else {
        if (!value.is_object()) return false;
        fields(reader, out);
        return reader.ok_;
      }
    }
  }
  // An empty record stands for nothing.
  template <class T>
  static bool read(const Json& value, std::optional<T>& out, Range range, Range entries) {
    // An empty object is accepted for class types and leaves `out` untouched; for an optional
    // number or enumeration it is an error.
    if (value.is_object() && value.empty()) return std::is_class_v<T>;
    // Read into a separate entry, so that a failure doesn't leave a half-filled value in `out`.
    T entry{};
    if (!read(value, entry, range, entries)) return false;
    out = std::move(entry);
    return true;
  }
  template <class T>
  static bool read(const Json& value, std::vector<T>& out, Range length, Range entries) {
    // The length is checked before the resize, so an overlong list claims no memory for its
    // entries.
    if (!value.is_array() || !within(value.size(), length)) return false;
    out.resize(value.size());
    for (std::size_t i = 0; i < out.size(); ++i)
      if (!read(value[i], out[i], entries, {})) return false;
    return true;
  }
  template <class T, std::size_t N>
  static bool read(const Json& value, std::array<T, N>& out, Range, Range) {
    if (!value.is_array() || value.size() != N) return false;
    for (std::size_t i = 0; i < N; ++i)
      if (!read(value[i], out[i], {}, {})) return false;
    return true;
  }
  // More specialised than the list above, so a vector of pairs is read from an object, each key
  // becoming the first of a pair. `count` limits the members and `entries` their values.
  template <class Key, class T>
  static bool read(const Json& value, std::vector<std::pair<Key, T>>& out, Range count, Range entries) {
    if (!value.is_object() || !within(value.size(), count)) return false;
    out.resize(value.size());
    std::size_t i = 0;
    for (const auto& member : value.items()) {
      auto& [key, entry] = out[i++];
      if (!read_key(member.key(), key) || !read(member.value(), entry, entries, {})) return false;
    }
    return true;
  }
  static bool read_key(const std::string& text, Side& out) {
    const auto side = Side::parse(text);
    if (side) out = *side;
    return side.has_value();
  }
  // As it would be written: no sign, no zero in front.
  static bool read_key(const std::string& text, int& out) {
    const char* const end = text.data() + text.size();
    const auto [stop, error] = std::from_chars(text.data(), end, out);
    // "7" passes; "07", "+7", "-7", "0" and "7x" don't. An empty text already fails in from_chars,
    // before its first character is looked at.
    return error == std::errc() && stop == end && out > 0 && text[0] != '0';
  }
  static bool within(std::size_t size, Range range) {
    const auto number = static_cast<std::int64_t>(size);
    return number >= range.min && number <= range.max;
  }

  // Only a reference, so the JSON must outlive the reader.
  const Json& record_;
  // In an object the place where the next search starts, in a list the next entry to read.
  std::size_t next_ = 0;
  bool ok_ = true;
};

}  // namespace zrv
