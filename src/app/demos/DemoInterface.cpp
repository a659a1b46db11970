#include "app/demos/DemoInterface.h"
#include "engine/interface/Template.h"
#include "game/data/DCopy.h"
#include "toolkit/framework/UIScreenManager.h"

using namespace engine;

Ref<SceneObject> MakeInterface() {
  const Ref<UIScreenManager> screens = Templates::Make("ui/UI")->Get<UIScreenManager>();
  screens->SetEnabled(false);  // otherwise the game's first screen would open
  return screens->Canvas()->object;
}

Ref<SceneObject> MakeInterfaceWithBackdrop() {
  const Ref<SceneObject> backdrop = SceneObject::Create("Backdrop", MakeInterface());
  RectOf(*backdrop).Stretch();
  backdrop->Add<Image>()->SetSprite("backdrop/dusk");
  return backdrop;
}

bool SetLanguage(const std::string& name) {
  const auto language = EnumNames<DCopy::eLanguage>::Find(name);
  if (language) DCopy::SetLanguage(*language);
  return language.has_value();
}
