// Made-up content that a test writes and the simulation reads.
#pragma once

#include "base/files.h"
#include "base/resources.h"
#include "tests/base/temporary_folder.h"

namespace zrv {

class ResourceFolder {
 public:
  void write(std::string_view logical, std::string_view content) {
    write_file(folder_.path() / logical, content);
  }
  const Resources& resources() const { return resources_; }

 private:
  TemporaryFolder folder_;
  Resources resources_{{folder_.path()}};
};

}  // namespace zrv
