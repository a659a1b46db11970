#pragma once
#include <string>
#include <vector>
#include "engine/animation/Timeline.h"
#include "engine/interface/Action.h"

// Components next to a timeline director: they advance its time, and react when it starts or stops.
namespace KovraEngine::Timeline {

// Advances its director in a given phase of the frame. The timeline pauses with the race, and follows its time scale.
class TimelinePlayback : public engine::Component {
 public:
  ENUM_IN_CLASS(UpdateMode, None, EachFrame, EachStep, AfterFrame)  // None: the director advances by itself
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

// Reacts to an event of its director by calling the operations defined in the scene.
class DirectorAction : public engine::Component {
 public:
  engine::ControlEvent Event;  // the operations, such as "Invoke(Trigger)"
  void Declare(engine::Declaration& d) override;
  void AtCreation() override;

 protected:
  virtual engine::Event<>& DirectorEvent(engine::TimelineDirector& director) const = 0;  // event of the director to which it reacts
  virtual void React() = 0;  // its own reaction; the operations of Event follow

 private:
  void OnDirectorEvent() {
    React();
    Event();
  }
};
// Reacts when the timeline starts.
class DirectorPlayAction : public DirectorAction {
 public:
  bool setActiveOnPlay = true;  // activates the object, since another component can start the timeline of an inactive object
  void Declare(engine::Declaration& d) override;

 protected:
  engine::Event<>& DirectorEvent(engine::TimelineDirector& director) const override { return director.played; }
  void React() override {
    if (setActiveOnPlay) object->SetActive(true);
  }
};
// Reacts when the timeline stops.
class DirectorStopAction : public DirectorAction {
 public:
  bool disableOnStop = true;  // deactivates the component's object
  void Declare(engine::Declaration& d) override;

 protected:
  engine::Event<>& DirectorEvent(engine::TimelineDirector& director) const override { return director.stopped; }
  void React() override {
    if (disableOnStop) object->SetActive(false);
  }
};

// Animation events reach only the animated object itself. This component forwards them to other objects, by name.
class DirectorActionDelegate : public engine::Component {
 public:
  struct Action {
    std::string method;  // name of the method with its argument, like "Trigger(2)"
    engine::Ref<engine::SceneObject> target;
    bool isRequired = true;  // log an error if the target has no such method
    void Declare(engine::Declaration& d);
  };
  std::vector<Action> actions;
  void Invoke(const std::string& name);  // invokes all actions with this name, in order
  void Declare(engine::Declaration& d) override;
};

}  // namespace KovraEngine::Timeline
