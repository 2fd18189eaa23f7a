// A row for each value of an enumeration, in its order. One too few or too many doesn't compile:
//   constexpr Table<Mode, std::string_view> TITLES{{"Turf War", "Free For All", "Team Deathmatch"}};
#pragma once

#include <array>
#include <cstddef>
#include <utility>

#include "base/names.h"

namespace zrv {

// Types without names, and those that name a value without a row of its own, say how many they are.
template <class E>
constexpr std::size_t rows_of(E value) {
  return names_of(value).size();
}

template <class E, class T>
class Table {
 public:
  template <std::size_t N>
  constexpr Table(const T (&rows)[N]) : Table(rows, std::make_index_sequence<N>()) {
    static_assert(N == rows_of(E{}), "as many rows as there are values");
  }

  constexpr Table() : rows_{} {}

  constexpr T& operator[](E value) { return rows_[static_cast<std::size_t>(value)]; }
  constexpr const T& operator[](E value) const { return rows_[static_cast<std::size_t>(value)]; }
  constexpr T& at(std::size_t place) { return rows_.at(place); }
  constexpr const T& at(std::size_t place) const { return rows_.at(place); }
  constexpr std::size_t size() const { return rows_.size(); }
  constexpr auto begin() { return rows_.begin(); }
  constexpr auto end() { return rows_.end(); }
  constexpr auto begin() const { return rows_.begin(); }
  constexpr auto end() const { return rows_.end(); }
  bool operator==(const Table&) const = default;

 private:
  template <std::size_t... I>
  constexpr Table(const T (&rows)[sizeof...(I)], std::index_sequence<I...>) : rows_{rows[I]...} {}

  std::array<T, rows_of(E{})> rows_;
};

}  // namespace zrv
