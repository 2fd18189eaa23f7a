#include "engine/scene/tags.h"

#include <algorithm>

namespace zrv {

const std::any* Tags::find(std::string_view key) const {
  for (const auto& [name, value] : values_)
    if (name == key) return &value;
  return nullptr;
}

void Tags::put(std::string_view key, std::any value) {
  for (auto& [name, old] : values_)
    if (name == key) {
      old = std::move(value);
      return;
    }
  values_.emplace_back(std::string(key), std::move(value));
}

void Tags::remove(std::string_view key) {
  std::erase_if(values_, [&](const auto& entry) { return entry.first == key; });
}

}  // namespace zrv
