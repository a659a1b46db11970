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

namespace {
// Restores the player's language when the program ends, since the game stores each change of the language.
class LanguageRestorer : public Component {
 public:
  void AtQuit() override { DCopy::SetLanguage(playerLanguage); }

 private:
  const DCopy::eLanguage playerLanguage = DCopy::Language();
};
}  // namespace

bool SetLanguage(const std::string& name) {
  const auto language = EnumNames<DCopy::eLanguage>::Find(name);
  if (!language) return false;
  if (!SceneObject::FindInScenes<LanguageRestorer>()) SceneObject::Create("LanguageRestorer")->Add<LanguageRestorer>();
  DCopy::SetLanguage(*language);
  return true;
}
