#include "sim/wire/snapshot.h"

#include "sim/wire/record_writer.h"
#include "sim/wire/snapshot_fields.h"

namespace zrv {

namespace {

// Leaves out names and looks: clients keep those that they have.
bool drop_identities(Snapshot& snapshot) {
  bool dropped = false;
  for (ActorState& actor : snapshot.actors) {
    dropped = dropped || !actor.name.empty();
    actor.name.clear();
    actor.avatar.clear();
    actor.cos.clear();
  }
  return dropped;
}

// Leaves out the oldest entries.
template <class T>
bool drop_oldest(std::vector<T>& list) {
  constexpr std::size_t KEPT = 8;
  if (list.size() <= KEPT) return false;
  list.erase(list.begin(), list.end() - KEPT);
  return true;
}

}  // namespace

void write_snapshot(const Snapshot& snapshot, JsonText& out) {
  RecordWriter writer(out);
  fields(writer, snapshot);
}

bool shorten(Snapshot& snapshot) {
  return drop_identities(snapshot) || drop_oldest(snapshot.grenades) || drop_oldest(snapshot.fires);
}

}  // namespace zrv
