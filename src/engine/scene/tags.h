// Named values that other code hangs on a node or a material. Numbers are kept as double, texts as string.
#pragma once

#include <any>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

namespace zrv {

class Tags {
 public:
  template <class T>
  void set(std::string_view key, T value) {
    put(key, std::any(static_cast<Kept<T>>(std::move(value))));
  }
  void set(std::string_view key) { set(key, true); }

  // Nothing when the tag is absent or of another type.
  template <class T>
  std::optional<T> get(std::string_view key) const {
    const std::any* value = find(key);
    const auto* kept = value ? std::any_cast<Kept<T>>(value) : nullptr;
    return kept ? std::optional<T>(static_cast<T>(*kept)) : std::nullopt;
  }

  bool has(std::string_view key) const { return find(key) != nullptr; }
  void remove(std::string_view key);
  bool empty() const { return values_.empty(); }

 private:
  template <class T>
  using Kept = std::conditional_t<
      std::is_arithmetic_v<T> && !std::is_same_v<T, bool>, double,
      std::conditional_t<std::is_convertible_v<T, std::string_view>, std::string, std::decay_t<T>>>;

  const std::any* find(std::string_view key) const;
  void put(std::string_view key, std::any value);

  std::vector<std::pair<std::string, std::any>> values_;
};

}  // namespace zrv
