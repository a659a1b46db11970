#pragma once
#include "engine/core/Declaration.h"
#include "engine/core/Event.h"

namespace engine {

// Operations that a template names as the answer to something: "Close", "OpenMenu(Sound)", or a list. The nearest
// component above that declares the operation receives it. Without an argument of its own it gets the control's value.
struct Action {
  struct Step {
    Ref<Component> receiver;
    bool (*call)(Component*, std::string_view) = nullptr;
    std::string name, argument;
  };
  std::vector<Step> steps;
  void operator()(std::string_view value = "") const;
};

// What a control tells: first the operations that its template names, then the listeners that code has added.
class ControlEvent : public Event<> {
 public:
  Action fromTemplate;
  void operator()(std::string_view value = "") {
    fromTemplate(value);
    Event<>::operator()();
  }
  void RemoveAll() {
    fromTemplate.steps.clear();
    Event<>::RemoveAll();
  }
};

bool ReadField(Action& to, std::string_view text, SceneObject& near);
bool ReadField(ControlEvent& to, std::string_view text, SceneObject& near);
void CopyField(Action& to, Action& from, const Copying& copying);
void CopyField(ControlEvent& to, ControlEvent& from, const Copying& copying);  // listeners of code stay with the original

}  // namespace engine
