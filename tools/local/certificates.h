// Certificates for playing online on one's own machine, made on the spot and never kept.
#pragma once

#include <string>

namespace zrv {

// PEM texts.
struct Certificate {
  std::string key;
  std::string certificate;
};

Certificate make_authority(const std::string& name);

// Issues a certificate for `names`, as in "DNS:localhost,IP:127.0.0.1". Valid for 31 days, counted from
// today.
Certificate issue_certificate(const Certificate& authority, const std::string& names, int first_day = -1);

}  // namespace zrv
