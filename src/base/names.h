// Enumerations that travel as text. A type opts in with a table: constexpr auto names_of(Team) { return
// NAMES; }
#pragma once

#include <cstddef>
#include <optional>
#include <string_view>

namespace zrv {

template <class E>
concept HasNames = requires { names_of(E()); };

template <class E>
constexpr std::string_view text(E value) {
  return names_of(value)[static_cast<std::size_t>(value)];
}

template <class E>
constexpr std::optional<E> from_text(std::string_view text) {
  const auto names = names_of(E{});
  for (std::size_t i = 0; i < names.size(); ++i)
    if (names[i] == text) return static_cast<E>(i);
  return std::nullopt;
}

}  // namespace zrv
