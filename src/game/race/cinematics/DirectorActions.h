#pragma once
#include "engine/animation/Timeline.h"
#include "engine/interface/Action.h"

// What stands beside a timeline's director: who moves its time, and what its beginning and end set off.
namespace KovraEngine::Timeline {

// Moves its director on in a phase of the frame. The film stands still while the race is paused, and slows down with it.
class TimelinePlayback : public engine::Component {
 public:
  ENUM_IN_CLASS(UpdateMode, None, EachFrame, EachStep, AfterFrame)  // None: leaves it alone
  UpdateMode updateMode = UpdateMode::None;
  void Declare(engine::Declaration& d) override;
  void AtEnable() override;
  void EachFrame() override;
  void EachStep() override;
  void AfterFrame() override;

 private:
  void Advance(float delta);
  engine::Ref<engine::TimelineDirector> director;
  bool hasBegun = false;
};

// Answers to what its director does: with operations that the scene names, and to listeners.
class DirectorAction : public engine::Component {
 public:
  engine::ControlEvent Event;
  void Declare(engine::Declaration& d) override;
  void AtCreation() override;

 protected:
  virtual engine::Event<>& Cause(engine::TimelineDirector& director) const = 0;
  virtual void Answer() = 0;

 private:
  void OnCause() {
    Answer();
    Event();
  }
};
class DirectorPlayAction : public DirectorAction {
 public:
  bool setActiveOnPlay = true;  // its own object
  void Declare(engine::Declaration& d) override;

 protected:
  engine::Event<>& Cause(engine::TimelineDirector& director) const override { return director.played; }
  void Answer() override {
    if (setActiveOnPlay) object->SetActive(true);
  }
};
class DirectorStopAction : public DirectorAction {
 public:
  bool disableOnStop = true;
  void Declare(engine::Declaration& d) override;

 protected:
  engine::Event<>& Cause(engine::TimelineDirector& director) const override { return director.stopped; }
  void Answer() override {
    if (disableOnStop) object->SetActive(false);
  }
};

// Lets the events of an animation, which reach its own object only, call operations of others by name.
class DirectorActionDelegate : public engine::Component {
 public:
  struct Action {
    std::string method;  // "Trigger(2)"
    engine::Ref<engine::SceneObject> target;
    bool mustBeHeard = true;  // else the log tells
    void Declare(engine::Declaration& d);
  };
  std::vector<Action> actions;
  void Invoke(const std::string& name);  // all of that name, in their order
  void Declare(engine::Declaration& d) override;
};

}  // namespace KovraEngine::Timeline
