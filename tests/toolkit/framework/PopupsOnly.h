#pragma once
#include "engine/interface/Template.h"
#include "toolkit/framework/UIScreenManager.h"

// Creates an interface that can only show popups, for tests with a fixture of their own. Its screens are switched off, since the
// home screen would need the whole game.
inline engine::Ref<UIScreenManager> MakePopupsOnly() {
  const engine::Ref<UIScreenManager> screens = engine::Templates::Make("ui/UI", nullptr)->Get<UIScreenManager>();
  screens->SetEnabled(false);
  return screens;
}
