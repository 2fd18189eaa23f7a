// Runs the steps of all nodes below one root, in the order of a frame: input, ticks, frame steps, frees.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

#include "base/main_loop.h"
#include "base/signal.h"
#include "engine/scene/node.h"

namespace zrv {

class SceneTree {
 public:
  SceneTree();
  ~SceneTree();
  SceneTree(const SceneTree&) = delete;
  SceneTree& operator=(const SceneTree&) = delete;

  Node& root() { return *root_; }

  // Ticks, frame steps and frees come with the loop's turns from now on. Input is for the owner to pass on.
  void follow(MainLoop& loop);

  // Offers the event to on_input of the nodes, then to the controls, then to on_unhandled_input; each may use
  // it up. The controls hear of every event, as one that is used up already may still end what they hold.
  bool input(const InputEvent& event);
  std::function<bool(const InputEvent&, bool used_up)> controls;

  void tick();
  void frame(double seconds);
  // Time stands for these nodes and for all below them: their frame steps last no time.
  std::vector<NodeRef<>> still;
  // Ends the frame: makes the calls that call_later has put off, then destroys what free_later, free_after
  // and drop_children have marked.
  void free_marked();
  // Makes the calls that call_later has put off until now. An interface asks for it while it settles its
  // layout.
  void call_put_off();
  bool has_put_off() const { return !later_.empty(); }

  Signal<Node*> node_entered;  // any node, as soon as it stands in the tree, before its on_enter
  Signal<Node*> node_left;

 private:
  friend class Node;
  struct Timed {
    NodeRef<> node;
    double seconds;
    bool fresh = true;  // the frame's time passed before
  };
  struct Call {
    NodeRef<> node;
    std::function<void()> call;
  };

  void entered(Node& node);
  void left(Node& node);
  void order_changed() { stale_ = true; }
  bool stands(const Node& node) const;
  void free_at_end(Node& node) { marked_.emplace_back(node); }
  void free_after(Node& node, double seconds) { timed_.push_back({NodeRef<>(node), seconds}); }
  void run(std::vector<Call>& calls);
  using Order = std::shared_ptr<const std::vector<NodeRef<>>>;
  const Order& order();
  template <class F>
  void step(std::uint8_t kind, const F& call);
  template <class F>
  bool offer(std::uint8_t kind, const F& call);

  std::unique_ptr<Node> root_;
  Order order_;  // nodes that want steps, as they run; a new list whenever the tree changes
  std::vector<NodeRef<>> marked_;
  std::vector<std::unique_ptr<Node>> dropped_;
  std::vector<Timed> timed_;
  std::vector<Call> later_;
  std::vector<Call> next_frame_;
  bool stale_ = true;
  std::vector<Connection> loop_;
};

}  // namespace zrv
