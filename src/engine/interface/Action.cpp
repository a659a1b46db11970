#include "engine/interface/Action.h"
#include "engine/core/Log.h"

namespace engine {

CallParts SplitCall(std::string_view call) {
  const std::string_view name = call.substr(0, call.find('('));
  const bool hasArgument = name.size() < call.size();
  return {name, hasArgument ? call.substr(name.size() + 1, call.size() - name.size() - 2) : ""};
}

std::optional<Declaration::Operation> FindOperation(Component& component, std::string_view name) {
  Declaration declaration;
  component.Declare(declaration);
  const auto operation = std::ranges::find(declaration.operations, name, &Declaration::Operation::name);
  return operation == declaration.operations.end() ? std::nullopt : std::optional(*operation);
}

void CallOperation(Ref<Component> receiver, const Declaration::Operation& operation, std::string_view argument) {
  try {
    if (!operation.call(receiver.Get(), argument))
      LogError(std::string(operation.name) + " doesn't accept the argument \"" + std::string(argument) + "\"", receiver.Get());
  } catch (...) {
    ReportException(receiver.Get());
  }
}

void Action::operator()(std::string_view value) const {
  for (const Step& step : std::vector<Step>(steps)) {  // a copy, since an operation may change them
    if (!step.receiver) continue;                      // an earlier step has destroyed the receiver
    CallOperation(step.receiver, step.operation, step.argument.empty() ? value : step.argument);  // value: that of the control
  }
}

// Returns a call of the nearest component that declares the operation; empty if there is none.
static std::optional<Action::Step> MakeStep(std::string_view call, SceneObject& control) {
  const auto [name, argument] = SplitCall(call);
  for (auto& component : control.All<Component>(Scope::Ancestors, Inactive::Include))
    if (const auto operation = FindOperation(*component, name))
      return Action::Step{.receiver = component, .operation = *operation, .argument = std::string(argument)};
  return std::nullopt;
}

bool ReadField(Action& to, std::string_view text, SceneObject& control) {
  to.steps.clear();
  for (const std::string_view call : SplitItems(text)) {
    const std::optional<Action::Step> step = MakeStep(call, control);
    if (!step) return false;
    to.steps.push_back(*step);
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
