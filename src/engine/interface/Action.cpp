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

bool ReadField(Action& to, std::string_view text, SceneObject& near) {
  to.steps.clear();
  for (std::string_view item : SplitItems(text)) {
    const std::string_view name = item.substr(0, item.find('('));
    const std::string argument(name.size() < item.size() ? item.substr(name.size() + 1, item.size() - name.size() - 2) : "");
    const size_t countBefore = to.steps.size();
    for (auto& component : near.All<Component>(Scope::Ancestors, Inactive::Include)) {
      Declaration declaration;
      component->Declare(declaration);
      for (auto& o : declaration.operations)
        if (o.name == name) to.steps.push_back({component, o.call, std::string(name), argument});
      if (to.steps.size() > countBefore) break;
    }
    if (to.steps.size() == countBefore) return false;
  }
  return true;
}
bool ReadField(ControlEvent& to, std::string_view text, SceneObject& near) { return ReadField(to.fromTemplate, text, near); }

void CopyField(Action& to, Action& from, const CopyContext& context) {
  to = from;
  for (size_t i = 0; i < to.steps.size(); ++i) CopyField(to.steps[i].receiver, from.steps[i].receiver, context);
}
void CopyField(ControlEvent& to, ControlEvent& from, const CopyContext& context) {
  CopyField(to.fromTemplate, from.fromTemplate, context);
}

}  // namespace engine
