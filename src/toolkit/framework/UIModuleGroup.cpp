/*
 * Keeps one module of a group on show. A module that is shown reports to ModuleEnabled, which
 * makes it current and hides the others with the same transition. AddModule sets the module's link
 * to the group, through which that report arrives.
 */
#include "toolkit/framework/UIModuleGroup.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"

using namespace engine;

REGISTER(UIModuleGroup);

void UIModuleGroup::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(modules);
}

Ref<UIModule> UIModuleGroup::GetModule(int index) const {
  // The range is checked as int, so -1 gives null instead of becoming a huge size_t.
  return index >= 0 && index < ModulesCount() ? modules[size_t(index)] : nullptr;
}

void UIModuleGroup::AddModule(Ref<UIModule> module) {
  if (std::ranges::find(modules, module) != modules.end()) return;
  modules.push_back(module);
  module->moduleGroup = this;
  if (modules.size() == 1) currentModule = module;
}
void UIModuleGroup::RemoveModule(Ref<UIModule> module) { std::erase(modules, module); }

void UIModuleGroup::ModuleEnabled(Ref<UIModule> module, Transition transition) {
  if (modules.empty()) return;  // a group without modules never has a current one
  currentModule = module;
  for (auto& other : std::vector(modules))  // a copy, since listeners may add modules
    if (other && other != module) other->SetVisible(false, transition);
}
void UIModuleGroup::CloseAllModules(Transition transition) {
  // Cleared before the loop, so listeners of onClosed already find no current module.
  currentModule = nullptr;
  for (auto& module : std::vector(modules))
    if (module) module->SetVisible(false, transition);
}
