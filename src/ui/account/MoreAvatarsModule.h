#pragma once
#include <vector>
#include "toolkit/framework/UIModule.h"
#include "toolkit/widgets/KovraButton.h"

namespace UI::Popups {

// The panel of the NameGeneratorPopup that shows all built-in avatars.
class MoreAvatarsModule : public UIModule {
 public:
  engine::Callback<int> OnAvatarSelected;  // passes the index of the chosen avatar

  // ---- the built-in avatars; their indices start at 0
  static int AvatarCount();
  static engine::Ref<engine::Texture> LoadAvatar(int index);

  void OnCloseButtonPressed() { SetVisible(false, Transition::Animated); }
  void AtCreation() override;
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::SceneObject> avatarButton;  // copied for each avatar, then hidden
  std::vector<engine::Subscription> clickSubscriptions;
};

}  // namespace UI::Popups
