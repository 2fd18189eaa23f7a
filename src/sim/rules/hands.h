// From where a player sees his fighter, and which of his hands does something. Both travel as numbers.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

namespace zrv {

enum class ViewMode : std::uint8_t { first_person, third_person };
constexpr std::size_t rows_of(ViewMode) {
  return 2;
}
constexpr ViewMode other(ViewMode view) {
  return view == ViewMode::first_person ? ViewMode::third_person : ViewMode::first_person;
}

enum class Hand : std::uint8_t { right, left };
constexpr std::size_t rows_of(Hand) {
  return 2;
}
inline constexpr std::array HANDS{Hand::right, Hand::left};
constexpr Hand other(Hand hand) {
  return hand == Hand::right ? Hand::left : Hand::right;
}

}  // namespace zrv
