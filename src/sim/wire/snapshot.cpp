#include "sim/wire/snapshot.h"

#include "sim/wire/record_writer.h"
#include "sim/wire/snapshot_fields.h"

namespace zrv {

void write_snapshot(const Snapshot& snapshot, JsonText& out) {
  RecordWriter writer(out);
  fields(writer, snapshot);
}

}  // namespace zrv
