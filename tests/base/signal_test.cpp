/*
 * Tests what a Signal does when its receivers connect, disconnect, emit or destroy it in the
 * middle of an emission, and who keeps whom alive. A receiver lives as long as both its Connection
 * and its Signal. The first test runs a table of changes made by the middle receiver; the others
 * follow ownership through moves and destructors.
 */
#include "base/signal.h"

#include <gtest/gtest.h>

#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace zrv {
namespace {

// Receivers a, b, c in this order; what b does besides hearing decides who hears the first and second
// emission.
struct Choir {
  // Optional so that a receiver can destroy or replace the signal during its own emission.
  std::optional<Signal<int>> signal{std::in_place};
  std::string heard;
  std::vector<Connection> connections;

  void add(char name, std::function<void()> also = {}) {
    connections.push_back(signal->connect([this, name, also](int) {
      // The name is noted before the change, so b is in the log even when it disconnects itself or
      // ends the signal.
      heard += name;
      if (also) also();
    }));
  }
  void emit() {
    if (signal) signal->emit(1);
    // Marks the end of an emission even when the signal is gone, which is why those cases read
    // ab||: c is not reached, and the second call reaches nobody.
    heard += '|';
  }
};

TEST(Signal, ReceiversChangeItWhileItEmits) {
  const struct {
    const char* name;
    void (*change)(Choir&);
    const char* heard;
  } cases[] = {
      {"nothing", [](Choir&) {}, "abc|abc|"},
      {"disconnects itself", [](Choir& c) { c.connections[1].disconnect(); }, "abc|ac|"},
      {"disconnects the one before", [](Choir& c) { c.connections[0].disconnect(); }, "abc|bc|"},
      {"disconnects the next", [](Choir& c) { c.connections[2].disconnect(); }, "ab|ab|"},
      {"disconnects all", [](Choir& c) { c.connections.clear(); }, "ab||"},
      {"connects many",
       [](Choir& c) {
         // Three connections exist at first, so the 40 are added once. They stay silent in the
         // running emission and hear the next.
         if (c.connections.size() < 4)
           for (int i = 0; i < 40; ++i) c.add('n');
       },
       "abc|abcnnnnnnnnnnnnnnnnnnnnnnnnnnnnnnnnnnnnnnnn|"},
      {"emits again",
       [](Choir& c) {
         // After a and b the log has 2 letters, so b emits once more. The inner round adds abc,
         // its b finding 4 letters and stopping, and then the outer round goes on with c: ababcc.
         if (c.heard.size() < 3) c.signal->emit(2);
       },
       "ababcc|abc|"},
      {"emits again, where the next disconnects",
       [](Choir& c) {
         if (c.heard.size() < 3) {
           // The inner emission reaches a and b only, and the outer one, resumed after it, must
           // skip c as well.
           c.connections[2].disconnect();
           c.signal->emit(2);
         }
       },
       "abab|ab|"},
      {"destroys the signal", [](Choir& c) { c.signal.reset(); }, "ab||"},
      {"replaces the signal", [](Choir& c) { c.signal.emplace(); }, "ab||"},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    Choir choir;
    choir.add('a');
    choir.add('b', [&] { c.change(choir); });
    choir.add('c');
    choir.emit();
    choir.emit();
    EXPECT_EQ(choir.heard, c.heard);
  }
}

TEST(Signal, DiesWithEitherEnd) {
  int calls = 0;
  // Its use count tells whether the receiver's captures have been freed, not just whether it is no
  // longer called.
  auto watched = std::make_shared<int>();
  Signal<const std::string&> signal;
  EXPECT_FALSE(signal.heard());
  {
    Connection first = signal.connect([&, watched](const std::string&) { ++calls; });
    // Moving a connection neither ends nor doubles it, so the emission below counts one call.
    Connection second = std::move(first);
    signal.emit("x");
    EXPECT_EQ(calls, 1);
    EXPECT_TRUE(signal.heard());
  }
  EXPECT_EQ(watched.use_count(), 1);
  EXPECT_FALSE(signal.heard());

  Connection outlives = signal.connect([&, watched](const std::string&) { ++calls; });
  // The receivers move along with the signal, and their connections stay valid.
  Signal<const std::string&> moved = std::move(signal);
  moved.emit("x");
  EXPECT_EQ(calls, 2);
  // Assigning a fresh signal ends the old one's receivers; the connection that outlives them
  // reports it and can still be destroyed.
  moved = {};
  EXPECT_FALSE(outlives.connected());
  EXPECT_EQ(watched.use_count(), 1);
}

// A receiver that captured the last hold on an object which itself listens.
TEST(Signal, CapturedReceiverDisconnectsInItsDestructor) {
  struct Listener {
    Connection connection;
  };
  Signal<> signal;
  auto inner = std::make_shared<Listener>();
  inner->connection = signal.connect([] {});
  Connection outer = signal.connect([inner] {});
  inner.reset();
  // Freeing this receiver destroys the listener, whose own connection then leaves the same signal
  // while this call is still at work.
  outer.disconnect();
  EXPECT_FALSE(signal.heard());
}

}  // namespace
}  // namespace zrv
