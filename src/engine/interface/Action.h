#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>
#include "engine/core/Declaration.h"
#include "engine/core/Event.h"

namespace engine {

// A call of an operation as templates and animators write it: "Close" or "OpenMenu(Sound)".
struct CallParts {
  std::string_view name;
  std::string_view argument;  // "" if there is none
};
CallParts SplitCall(std::string_view call);
std::optional<Declaration::Operation> FindOperation(Component& component, std::string_view name);  // empty if it declares none
// Calls an operation of the receiver. Exceptions, and arguments that it can't read, are logged.
void CallOperation(Ref<Component> receiver, const Declaration::Operation& operation, std::string_view argument);

// Operations that a template names for an event: "Close", "OpenMenu(Sound)", or a list. The component that receives an operation is
// the nearest one that declares it, on this object or an ancestor. Without an argument, it gets the control's value.
struct Action {
  struct Step {
    Ref<Component> receiver;
    Declaration::Operation operation;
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

// control: the object with the event. ReadField returns false if no component declares one of the operations.
bool ReadField(Action& to, std::string_view text, SceneObject& control);
bool ReadField(ControlEvent& to, std::string_view text, SceneObject& control);
void CopyField(Action& to, Action& from, const CopyContext& context);
void CopyField(ControlEvent& to, ControlEvent& from, const CopyContext& context);  // listeners added by code aren't copied

}  // namespace engine
