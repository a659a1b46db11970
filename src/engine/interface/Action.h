#pragma once
#include <string>
#include <string_view>
#include <vector>
#include "engine/core/Declaration.h"
#include "engine/core/Event.h"

namespace engine {

// Operations that a template names for an event: "Close", "OpenMenu(Sound)", or a list. The component that receives an operation is
// the nearest one that declares it, on this object or an ancestor. Without an argument, it gets the control's value.
struct Action {
  struct Step {
    Ref<Component> receiver;
    bool (*call)(Component*, std::string_view argument) = nullptr;  // false if it can't read the argument
    std::string name;
    std::string argument;
  };
  std::vector<Step> steps;
  void operator()(std::string_view value = "") const;
};

// An event of a control: calls the operations that its template names, then the listeners that code has added.
class ControlEvent : public Event<> {
 public:
  Action fromTemplate;
  void operator()(std::string_view value = "") {
    fromTemplate(value);
    Event<>::operator()();
  }
  void RemoveAll() {  // removes all listeners, and the operations that the template names
    fromTemplate.steps.clear();
    Event<>::RemoveAll();
  }
};

// control: the object with the event. Both return false if no component declares one of the operations.
bool ReadField(Action& to, std::string_view text, SceneObject& control);
bool ReadField(ControlEvent& to, std::string_view text, SceneObject& control);
void CopyField(Action& to, Action& from, const CopyContext& context);
void CopyField(ControlEvent& to, ControlEvent& from, const CopyContext& context);  // listeners added by code aren't copied

}  // namespace engine
