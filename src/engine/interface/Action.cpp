#include "engine/interface/Action.h"
#include "engine/core/Log.h"

namespace engine {

void Action::operator()(std::string_view value) const {
  for (const Step& step : std::vector<Step>(steps)) {  // a copy, since an operation may change them
    if (!step.receiver) continue;
    const std::string_view argument = step.argument.empty() ? value : step.argument;
    try {
      if (!step.call(step.receiver.Get(), argument))
        LogError(step.name + " doesn't accept the argument \"" + std::string(argument) + "\"", step.receiver.Get());
    } catch (...) {
      ReportException(step.receiver.Get());
    }
  }
}

// Finds the receiver: the nearest component that declares the operation. Without one, the step stays empty.
static Action::Step FindOperation(std::string_view name, SceneObject& control) {
  for (auto& component : control.All<Component>(Scope::Ancestors, Inactive::Include)) {
    Declaration declaration;
    component->Declare(declaration);
    const auto operation = std::ranges::find(declaration.operations, name, [](auto& o) { return o.name; });
    if (operation != declaration.operations.end())
      return {.receiver = component, .call = operation->call, .name = std::string(name), .argument = ""};
  }
  return {};
}

bool ReadField(Action& to, std::string_view text, SceneObject& control) {
  to.steps.clear();
  for (const std::string_view item : SplitItems(text)) {  // "Close" or "OpenMenu(Sound)"
    const std::string_view name = item.substr(0, item.find('('));
    Action::Step step = FindOperation(name, control);
    if (!step.call) return false;
    const bool hasArgument = name.size() < item.size();
    if (hasArgument) step.argument = item.substr(name.size() + 1, item.size() - name.size() - 2);
    to.steps.push_back(std::move(step));
  }
  return true;
}
bool ReadField(ControlEvent& to, std::string_view text, SceneObject& control) { return ReadField(to.fromTemplate, text, control); }

void CopyField(Action& to, Action& from, const CopyContext& context) {
  to = from;
  // The copied object calls its own components instead of the original's.
  for (size_t i = 0; i < to.steps.size(); ++i) CopyField(to.steps[i].receiver, from.steps[i].receiver, context);
}
void CopyField(ControlEvent& to, ControlEvent& from, const CopyContext& context) {
  CopyField(to.fromTemplate, from.fromTemplate, context);
}

}  // namespace engine
