// The maps that are shipped: which there are, and each one loaded on first use.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "base/json_fwd.h"

#include "base/resources.h"
#include "sim/map/map_data.h"

namespace zrv {

class ZrvMaps {
 public:
  static constexpr std::string_view DEFAULT = ZrvModes::DEFAULT_MAP;

  explicit ZrvMaps(const Resources& resources);

  // In display order.
  const std::vector<std::string>& ids() const { return ids_; }
  bool valid(std::string_view id) const;
  bool valid(const Json& id) const;
  // The id when it is valid, else the default's.
  std::string resolve(std::string_view id) const;
  // The id when the modes or the registry know it, else the default's.
  std::string normalize_map(std::string_view id) const;
  // Null for an id that is not registered and for a refused file, which is logged. Lives as long as this.
  const ZrvMapData* load_map(std::string_view id) const;
  std::string display_name(std::string_view id) const;

 private:
  const Resources& resources_;
  std::vector<std::string> ids_;
  mutable std::unordered_map<std::string, std::unique_ptr<const ZrvMapData>> cache_;
};

}  // namespace zrv
