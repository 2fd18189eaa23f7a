// Writes records as their fields() list them.
#pragma once

#include <array>
#include <charconv>
#include <string_view>
#include <utility>
#include <vector>

#include "base/json_text.h"
#include "base/names.h"
#include "sim/rules/side.h"
#include "sim/wire/fields.h"

namespace zrv {

class RecordWriter {
 public:
  static constexpr bool WRITES = true;
  explicit RecordWriter(JsonText& out) : out_(out) {}

  template <class T>
  void operator()(std::string_view key, const T& value, Range = {}, Range = {}) {
    out_.key(key);
    write(value);
  }
  template <class T>
  void optional(std::string_view key, const T& value, Range = {}, Range = {}) {
    (*this)(key, value);
  }
  template <class T>
  void sparse(std::string_view key, const T& value, std::type_identity_t<T> usual, Range = {}) {
    if (value != usual) (*this)(key, value);
  }
  template <MayBeEmpty T>
  void sparse(std::string_view key, const T& value, Range = {}, Range = {}) {
    if (!is_empty(value)) (*this)(key, value);
  }
  template <class T>
  void column(const T& value, Range = {}) {
    write(value);
  }
  void members(std::size_t) {}
  // A text that every record of the kind carries.
  void constant(std::string_view key, std::string_view value) { out_.field(key, value); }

 private:
  template <class T>
  void write(const T& value) {
    if constexpr (requires { out_.value(value); }) {
      out_.value(value);
    } else if constexpr (std::is_enum_v<T> && !HasNames<T>) {
      out_.value(static_cast<int>(value));
    } else if constexpr (std::is_enum_v<T>) {
      out_.value(text(value));
    } else if constexpr (requires { columns(*this, value); }) {
      out_.begin_array();
      columns(*this, value);
      out_.end_array();
    } else {
      out_.begin_object();
      fields(*this, value);
      out_.end_object();
    }
  }
  void write(Side value) { out_.value(value.text()); }
  template <class T>
  void write(const std::optional<T>& value) {
    if (value) {
      write(*value);
    } else {
      out_.begin_object();
      out_.end_object();
    }
  }
  template <class T>
  void write_list(const T& list) {
    out_.begin_array();
    for (const auto& entry : list) write(entry);
    out_.end_array();
  }
  template <class T>
  void write(const std::vector<T>& list) {
    write_list(list);
  }
  template <class T, std::size_t N>
  void write(const std::array<T, N>& list) {
    write_list(list);
  }
  // Pairs are the members of a record.
  template <class Key, class T>
  void write(const std::vector<std::pair<Key, T>>& members) {
    out_.begin_object();
    for (const auto& [key, value] : members) {
      write_key(key);
      write(value);
    }
    out_.end_object();
  }
  void write_key(Side key) { out_.key(key.text()); }
  void write_key(int key) {
    char digits[12];
    const char* end = std::to_chars(digits, digits + sizeof digits, key).ptr;
    out_.key({digits, static_cast<std::size_t>(end - digits)});
  }

  JsonText& out_;
};

}  // namespace zrv
