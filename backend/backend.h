// The backend of a single machine: accounts, rooms, matches and their servers, for playing online without
// anybody else's service. It keeps every promise that the real one makes to client and server.
#pragma once

#include "backend/desk.h"
#include "backend/http_server.h"

namespace zrv {

class ZrvContracts;
class Backend {
 public:
  Backend(Records& records, const Clock& clock, const Content& content, const ZrvContracts& contracts,
          BackendOptions options);

  HttpAnswer handle(const HttpCall& call);

  BackendOptions options;

 private:
  HttpAnswer serve(const HttpCall& call);
  Reply answer(const HttpCall& call);

  const ZrvContracts& contracts_;
  Desk desk_;
};

}  // namespace zrv
