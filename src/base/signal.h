// Tells whoever wants to hear that something happened, synchronously and in the order of connection.
#pragma once

#include <cstddef>
#include <functional>
#include <memory>
#include <utility>
#include <vector>

namespace zrv {

// What a signal and its connections share; lives as long as the last of them.
class SignalHub {
 public:
  struct Slot {
    virtual ~Slot() = default;
    bool connected = true;
  };

  void hold() { ++holders_; }
  void release();

  bool open() const { return open_; }
  bool heard() const { return live_ > 0; }
  void add(std::unique_ptr<Slot> slot);
  void remove(Slot* slot);
  // The signal is gone: nobody is called any more.
  void close();

  // While an emission runs no slot is destroyed or moved, as it may be the one that is running.
  std::size_t begin_emission();
  Slot* slot(std::size_t i) const { return slots_[i].get(); }
  void end_emission();

 private:
  void sweep();

  std::vector<std::unique_ptr<Slot>> slots_;
  std::size_t live_ = 0;
  int holders_ = 1;
  int emissions_ = 0;
  bool open_ = true;
  bool stale_ = false;
};

// The receiver's end: disconnects when destroyed. May outlive the signal.
class [[nodiscard]] Connection {
 public:
  Connection() = default;
  Connection(SignalHub* hub, SignalHub::Slot* slot) : hub_(hub), slot_(slot) { hub_->hold(); }
  Connection(Connection&& other) noexcept
      : hub_(std::exchange(other.hub_, nullptr)), slot_(std::exchange(other.slot_, nullptr)) {}
  Connection& operator=(Connection&& other) noexcept {
    Connection old(std::move(*this));
    hub_ = std::exchange(other.hub_, nullptr);
    slot_ = std::exchange(other.slot_, nullptr);
    return *this;
  }
  ~Connection() { disconnect(); }

  void disconnect();
  bool connected() const { return hub_ && hub_->open(); }

 private:
  SignalHub* hub_ = nullptr;
  SignalHub::Slot* slot_ = nullptr;
};

// While it is emitting, receivers may connect (they hear the next emission), disconnect (they hear
// nothing more), emit again, and destroy each other or the signal (which ends the emission).
template <class... Args>
class Signal {
 public:
  using Receiver = std::function<void(const Args&...)>;

  Signal() = default;
  Signal(Signal&& other) noexcept : hub_(std::exchange(other.hub_, nullptr)) {}
  Signal& operator=(Signal&& other) noexcept {
    Signal old(std::move(*this));
    hub_ = std::exchange(other.hub_, nullptr);
    return *this;
  }
  ~Signal() {
    if (!hub_) return;
    hub_->close();
    hub_->release();
  }

  [[nodiscard]] Connection connect(Receiver receiver) {
    if (!hub_) hub_ = new SignalHub;
    auto slot = std::make_unique<Slot>(std::move(receiver));
    Connection connection(hub_, slot.get());
    hub_->add(std::move(slot));
    return connection;
  }

  // Change your own state first and emit last: receivers may call back, or destroy the caller.
  void emit(const Args&... args) {
    if (!heard()) return;
    SignalHub* hub = hub_;  // the signal may be destroyed on the way
    const std::size_t count = hub->begin_emission();
    for (std::size_t i = 0; i < count && hub->open(); ++i) {
      auto* slot = static_cast<Slot*>(hub->slot(i));
      if (slot->connected) slot->receiver(args...);
    }
    hub->end_emission();
  }

  // False when emitting would reach nobody, so that nothing need be prepared for it.
  bool heard() const { return hub_ && hub_->heard(); }

 private:
  struct Slot : SignalHub::Slot {
    explicit Slot(Receiver r) : receiver(std::move(r)) {}
    Receiver receiver;
  };

  SignalHub* hub_ = nullptr;
};

}  // namespace zrv
