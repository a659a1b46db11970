#pragma once
#include <vector>
#include "engine/core/Value.h"
#include "game/profile/server/DServerCall.h"
#include "toolkit/framework/UIModule.h"
#include "toolkit/framework/UIPopupBase.h"
#include "toolkit/widgets/KovraButton.h"
#include "toolkit/widgets/Toggles.h"

namespace UI::Popups {

// The panel with all built-in avatars.
class MoreAvatarsModule : public UIModule {
 public:
  engine::Callback<int> OnAvatarSelected;  // from 0
  void OnCloseButtonPressed() { SetVisible(false, Transition::Animated); }
  void AtCreation() override;
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::SceneObject> avatarButton;  // the template
  std::vector<engine::Subscription> clickSubscriptions;
};

// Lets the player choose an avatar, and one of the names that the server offers.
class NameGeneratorPopup : public UIPopupBase {
 public:
  static constexpr int SlotCount = 3;       // names, and avatars, shown at once
  static constexpr int MaxNames = 44;       // when more have been loaded, the oldest are dropped
  static constexpr int NamesToRemove = 15;  // at most, at a time
  // Returns null if the popup is open already.
  static engine::Ref<NameGeneratorPopup> ShowNameGeneratorPopup(const ClosedCallback& callback, bool backButtonAllowed);
  void Initialise(const ClosedCallback& callback, bool backButtonAllowed);
  bool UserHasConfirmed() const { return userHasConfirmed; }

  void RandomiseNames();  // shows one more name
  void OnPressMore() { moreAvatarsModule->SetVisible(true, Transition::Animated); }
  void OnPressConfirm();
  void HandleBackButton() override;
  void Declare(engine::Declaration& d) override;

 private:
  void GetNames();
  void OnPageReturned(Row<DServerCall> item, int error);
  void OnFailureSeen();
  void ShowNextNames();
  void OnPressSelectName(int index);
  void OnPressChangeAvatar(int index);
  void ShowAvatars(int first);
  void SetAvatarScale(int index);  // enlarges the selected avatar
  void OnSetNameSuccess(Row<DServerCall> item, int error);
  void OnSetAvatarSuccess(Row<DServerCall> item, int error);

  engine::Ref<KovraToggleController> toggleName;
  engine::Ref<KovraToggleController> toggleAvatar;
  std::vector<engine::Ref<engine::TextLabel>> namesText;    // a label for each slot
  std::vector<engine::Ref<engine::TextLabel>> namesTextOn;  // shown instead while the slot is selected
  std::vector<engine::Ref<engine::RawImage>> avatarImages;
  engine::Ref<MoreAvatarsModule> moreAvatarsModule;
  engine::Ref<KovraButton> btnRandomise;
  engine::Ref<KovraButton> btnNext;
  engine::Ref<KovraButton> btnBack;

  static engine::Static<int> pageIndex;  // next page to request; continues when the popup opens again
  engine::Value::List namesList;
  int nameIndex = -1;            // index of the first slot's name in namesList
  int selectedNameIndex = -1;    // of a slot
  int selectedAvatarIndex = -1;  // of all avatars
  int avatarIndexOffset = 0;     // the avatar in the first slot
  int namesCycledCount = 0;      // names that the player has looked through, for analytics
  bool fetchingNames = false;
  bool fetchFailedFirstAttempt = false;
  bool backButtonAllowed = true;
  bool userHasConfirmed = false;
};

}  // namespace UI::Popups
