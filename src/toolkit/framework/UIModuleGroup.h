#pragma once
#include <vector>
#include "toolkit/framework/Transition.h"
#include "toolkit/framework/UIModule.h"

// Modules of which only one is shown at a time: tabs, pages.
class UIModuleGroup : public engine::Component {
 public:
  int ModulesCount() const { return int(modules.size()); }
  engine::Ref<UIModule> CurrentModule() const { return currentModule; }
  void AddModule(engine::Ref<UIModule> module);  // the first module becomes the current one, but isn't shown yet
  void ModuleEnabled(engine::Ref<UIModule> module, Transition transition);  // called when a module is shown; hides the others
  void CloseAllModules(Transition transition);
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  engine::Ref<UIModule> GetModule(int index) const;  // null if out of range
  void RemoveModule(engine::Ref<UIModule> module);   // the module stays the current one until another is shown

 private:
  std::vector<engine::Ref<UIModule>> modules;
  engine::Ref<UIModule> currentModule;
};
