#include "engine/scene/scene_tree.h"

#include <functional>
#include <string>
#include <vector>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/input/events.h"

namespace zrv {
namespace {

using testing::ElementsAre;
using Log = std::vector<std::string>;

class Probe : public Node {
 public:
  Probe(std::string name, Log& log) : Node(std::move(name)), log_(log) {}
  std::function<void()> act = [] {};
  bool takes_input = false;

 protected:
  void on_enter() override { log_.push_back("enter " + name()); }
  void on_ready() override { log_.push_back("ready " + name()); }
  void on_leave() override { log_.push_back("leave " + name()); }
  void on_frame(double) override {
    log_.push_back(name());
    act();
  }
  bool on_input(const InputEvent&) override {
    log_.push_back("input " + name());
    return takes_input;
  }
  bool on_unhandled_input(const InputEvent&) override {
    log_.push_back("unhandled " + name());
    return false;
  }

 private:
  Log& log_;
};

class SceneTreeTest : public testing::Test {
 protected:
  Log frame() {
    log.clear();
    tree.frame(0.1);
    tree.free_marked();
    return log;
  }

  Log log;
  SceneTree tree;
};

TEST_F(SceneTreeTest, EntersParentsFirstAndIsReadyBeforeAddReturns) {
  auto screen = std::make_unique<Probe>("screen", log);
  screen->add<Probe>("button", log);
  EXPECT_TRUE(log.empty());
  Node& added = tree.root().adopt(std::move(screen));
  EXPECT_THAT(log, ElementsAre("enter screen", "enter button", "ready button", "ready screen"));

  log.clear();
  std::unique_ptr<Node> out = added.take_out();
  EXPECT_THAT(log, ElementsAre("leave button", "leave screen"));
  log.clear();
  tree.root().adopt(std::move(out));
  EXPECT_THAT(log, ElementsAre("enter screen", "enter button")) << "ready comes once";
}

TEST_F(SceneTreeTest, FramesRunByPriorityThenParentsFirst) {
  Probe& a = tree.root().add<Probe>("a", log);
  a.add<Probe>("a1", log);
  Probe& b = tree.root().add<Probe>("b", log);
  Probe& c = tree.root().add<Probe>("c", log);
  c.set_priority(-5);
  EXPECT_THAT(frame(), ElementsAre("c", "a", "a1", "b"));
  b.move_to_index(0);
  a.set_running(false);
  EXPECT_THAT(frame(), ElementsAre("c", "b", "a1"));
}

TEST_F(SceneTreeTest, InputGoesDeepestFirstThenToControlsThenToTheRest) {
  Probe& shell = tree.root().add<Probe>("shell", log);
  Probe& pad = shell.add<Probe>("pad", log);
  std::vector<bool> used_up;
  tree.controls = [&](const InputEvent&, bool used) { return used_up.push_back(used), false; };
  log.clear();
  EXPECT_FALSE(tree.input({}));
  EXPECT_THAT(log, ElementsAre("input pad", "input shell", "unhandled pad", "unhandled shell"));

  log.clear();
  pad.takes_input = true;
  EXPECT_TRUE(tree.input({}));
  EXPECT_THAT(log, ElementsAre("input pad"));
  EXPECT_THAT(used_up, ElementsAre(false, true)) << "the controls may have to let go of what it ends";
}

// A screen replaces itself inside a press on one of its buttons: the button lives on until the frame ends,
// but nobody finds it and the new screen may have its names.
TEST_F(SceneTreeTest, DroppedChildrenAreOutAtOnceAndDieLater) {
  const NodeRef<Probe> old = &tree.root().add<Probe>("Back", log);
  int heard = 0;
  Signal<> signal;
  old->hear(signal, [&] { ++heard; });
  tree.root().drop_children();
  EXPECT_TRUE(old);
  EXPECT_EQ(tree.root().add<Probe>("Back", log).name(), "Back");
  signal.emit();
  tree.free_marked();
  EXPECT_FALSE(old);
  signal.emit();
  EXPECT_EQ(heard, 1) << "connections end with their node";
}

TEST_F(SceneTreeTest, AStepMayFreeAndAddAnything) {
  Probe& a = tree.root().add<Probe>("a", log);
  NodeRef<Probe> b = &tree.root().add<Probe>("b", log);
  a.act = [&] {
    if (b) b->free_now();
    if (!tree.root().find("c")) tree.root().add<Probe>("c", log);
    a.free_later();
  };
  EXPECT_THAT(frame(), ElementsAre("a", "leave b", "enter c", "ready c", "leave a"));
  EXPECT_THAT(frame(), ElementsAre("c"));
}

TEST_F(SceneTreeTest, ComingInMayRemoveSiblingsBefore) {
  struct Rival : Probe {
    using Probe::Probe;
    bool at_once = false;
    void oust() { (*parent()->children().begin())->free_now(); }
    void on_enter() override { at_once ? oust() : Probe::on_enter(); }
    void on_ready() override { at_once ? Probe::on_ready() : oust(); }
  };
  for (const bool at_once : {true, false}) {
    SCOPED_TRACE(at_once);
    auto page = std::make_unique<Node>("page");
    page->add<Node>("first");
    page->add<Rival>("rival", log).at_once = at_once;
    page->add<Probe>("last", log);
    log.clear();
    tree.root().adopt(std::move(page));
    EXPECT_THAT(log, testing::IsSupersetOf({"enter last", "ready last"}));
  }
}

// The press that made way for another screen may still have something to put off.
TEST_F(SceneTreeTest, WhatHasLeftPutsNothingOff) {
  Probe& page = tree.root().add<Probe>("page", log);
  tree.root().drop_children();
  log.clear();
  page.call_later([&] { log.push_back("later"); });
  page.call_next_frame([&] { log.push_back("next"); });
  page.free_after(0.1);
  tree.frame(0.1);
  tree.free_marked();
  tree.frame(0.1);
  EXPECT_THAT(log, testing::IsEmpty());
}

// After a stall several key presses arrive in one turn.
TEST_F(SceneTreeTest, WhatIsAboutToGoGetsNoMoreInput) {
  Probe& dialogue = tree.root().add<Probe>("dialogue", log);
  Probe& part = dialogue.add<Probe>("part", log);
  part.takes_input = true;
  log.clear();
  tree.input({});
  dialogue.free_later();
  tree.input({});
  EXPECT_THAT(log, ElementsAre("input part"));
}

TEST_F(SceneTreeTest, FreeAfterCountsFramesOnceItWasSeen) {
  const struct {
    double seconds;
    int frames;
  } cases[] = {{0.25, 3}, {0.01, 1}};
  for (const auto& c : cases) {
    const NodeRef<Probe> spark = &tree.root().add<Probe>("spark", log);
    spark->free_after(c.seconds);
    for (int i = 0; i < c.frames; ++i) {
      frame();
      EXPECT_TRUE(spark) << c.seconds;
    }
    frame();
    EXPECT_FALSE(spark) << c.seconds;
  }
}

TEST_F(SceneTreeTest, TimeStandsBelowWhatIsStill) {
  struct Smoke : Node {
    double age = 0.0;
    void on_frame(double seconds) override { age += seconds; }
  };
  Node& street = tree.root().add<Node>("street");
  auto &there = street.add<Smoke>(), &here = tree.root().add<Smoke>();
  const NodeRef<> spark = street.add<Node>("spark");
  spark->free_after(0.15);
  tree.still = {street};
  for (int i = 0; i < 5; ++i) frame();
  EXPECT_EQ(there.age, 0.0);
  EXPECT_NEAR(here.age, 0.5, 1e-9);
  EXPECT_TRUE(spark);
  tree.still.clear();
  for (int i = 0; i < 2; ++i) frame();
  EXPECT_NEAR(there.age, 0.2, 1e-9);
  EXPECT_FALSE(spark);
}

TEST_F(SceneTreeTest, CallsForTheNextFrameComeOnceThatBegins) {
  Probe& a = tree.root().add<Probe>("a", log);
  a.act = [&] {
    if (log.size() == 1) a.call_next_frame([&] { log.push_back("next"); });
  };
  EXPECT_THAT(frame(), ElementsAre("a"));
  EXPECT_THAT(frame(), ElementsAre("next", "a"));
}

TEST_F(SceneTreeTest, CallsPutOffComeBeforeTheFreesAndNotForTheGone) {
  Probe& a = tree.root().add<Probe>("a", log);
  Probe& b = tree.root().add<Probe>("b", log);
  a.act = [&] {
    a.call_later([&] {
      log.push_back("later");
      a.call_later([&] { log.push_back("still later"); });
    });
    b.call_later([&] { log.push_back("never"); });
    b.free_now();
    a.free_later();
  };
  EXPECT_THAT(frame(), ElementsAre("a", "leave b", "later", "still later", "leave a"));
}

TEST_F(SceneTreeTest, TellsOfEveryNodeThatComes) {
  Log names;
  const Connection heard = tree.node_entered.connect([&](Node* node) { names.push_back(node->name()); });
  auto car = std::make_unique<Node>("car");
  car->add<Node>("wheel");
  tree.root().adopt(std::move(car));
  EXPECT_THAT(names, ElementsAre("car", "wheel"));
}

TEST_F(SceneTreeTest, FollowsTheMainLoop) {
  ManualClock clock;
  MainLoop loop(clock);
  tree.follow(loop);
  Probe& a = tree.root().add<Probe>("a", log);
  a.act = [&] {
    a.free_later();
    loop.defer([&] { log.push_back("deferred with " + a.name()); });
  };
  log.clear();
  loop.turn();
  EXPECT_THAT(log, ElementsAre("a", "deferred with a", "leave a"));
}

}  // namespace
}  // namespace zrv
