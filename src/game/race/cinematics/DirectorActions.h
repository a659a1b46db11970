#pragma once
#include <string>
#include <vector>
#include "engine/animation/Timeline.h"
#include "engine/interface/Action.h"

// Components that let a timeline affect other objects.
namespace KovraEngine::Timeline {

// Reacts to an event of the director on the same object: first in its own way, then by the operations that the scene defines.
class DirectorAction : public engine::Component {
 public:
  engine::ControlEvent Event;  // the operations of the scene, such as "Invoke(Trigger)"
  void Declare(engine::Declaration& d) override;
  void AtCreation() override;

 protected:
  virtual engine::Event<>& EventOf(engine::TimelineDirector& director) const = 0;  // the event to which this class reacts
  virtual void React() = 0;

 private:
  void OnEvent() {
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
  engine::Event<>& EventOf(engine::TimelineDirector& director) const override { return director.played; }
  void React() override {
    if (setActiveOnPlay) object->SetActive(true);
  }
};

// Reacts when the timeline stops.
class DirectorStopAction : public DirectorAction {
 public:
  bool disableOnStop = true;  // deactivates the object
  void Declare(engine::Declaration& d) override;

 protected:
  engine::Event<>& EventOf(engine::TimelineDirector& director) const override { return director.stopped; }
  void React() override {
    if (disableOnStop) object->SetActive(false);
  }
};

// Calls operations of other objects by name. Animations need it, since their events reach only the animated object itself.
class DirectorActionDelegate : public engine::Component {
 public:
  struct Action {
    std::string method;  // the operation with its argument, like "Trigger(2)"
    engine::Ref<engine::SceneObject> target;
    bool isRequired = true;  // log an error if the target has no such operation
    void Declare(engine::Declaration& d);
  };
  std::vector<Action> actions;
  void Invoke(const std::string& name);  // executes all actions with this method, in order
  void Declare(engine::Declaration& d) override;
};

}  // namespace KovraEngine::Timeline
