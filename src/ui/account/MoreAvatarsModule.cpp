/*
 * Fills a panel with a button for each built-in avatar, copied from one template button, and
 * reports a click as an index through OnAvatarSelected. Counting and loading are static, so the
 * name popup can use them for its own slots too.
 */
#include "ui/account/MoreAvatarsModule.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/storage/Resources.h"
#include "toolkit/assets/Assets.h"

using namespace engine;

namespace UI::Popups {

REGISTER(MoreAvatarsModule);

int MoreAvatarsModule::AvatarCount() {
  // Counting loads all the textures, so it is done once, on the first call.
  static const int count = int(Resources::LoadAll<Texture>(std::string(ResourceDirectory::uiPlayerAvatars.pathRuntime)).size());
  return count;
}

Ref<Texture> MoreAvatarsModule::LoadAvatar(int index) {
  return Assets::LoadInBuiltAvatar(index + 1);  // the ids of avatars start at 1
}

void MoreAvatarsModule::Declare(Declaration& d) {
  UIModule::Declare(d);
  FIELD(avatarButton);
  CALL(OnCloseButtonPressed);
}

void MoreAvatarsModule::AtCreation() {
  UIModule::AtCreation();
  for (int i = 0; i < AvatarCount(); ++i) {
    const Ref<SceneObject> button = avatarButton->Copy(avatarButton->Parent());
    button->FindDescendant("Face")->Get<RawImage>()->SetTexture(LoadAvatar(i));
    // i is captured by value, so each button keeps its own index.
    clickSubscriptions.push_back(button->Get<KovraButton>()->onClick.Add([this, i] {
      OnCloseButtonPressed();
      OnAvatarSelected(i);
    }));
  }
  avatarButton->SetActive(false);
}

}  // namespace UI::Popups
