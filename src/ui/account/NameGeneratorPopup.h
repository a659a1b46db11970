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
  static constexpr int NamesToRemove = 15;  // maximum number of names dropped at a time
  // Returns null if the popup is open already.
  static engine::Ref<NameGeneratorPopup> ShowNameGeneratorPopup(const ClosedCallback& callback, bool backButtonAllowed);
  bool UserHasConfirmed() const { return userHasConfirmed; }

  void RandomiseNames();  // called by a button of the template: the names move up, and a further one appears
  void OnPressMore() { moreAvatarsModule->SetVisible(true, Transition::Animated); }
  void OnPressConfirm();
  void HandleBackButton() override;
  void Declare(engine::Declaration& d) override;

 private:
  void Initialise(const ClosedCallback& callback, bool backButtonAllowed);
  void GetNames();  // requests the next page from the server
  void OnPageReturned(Row<DServerCall> item, int error);
  void AddNames(const engine::Value::List& names);
  void OnFailureSeen();
  void ShowNextNames();
  void OnPressSelectName(int index);
  void OnPressChangeAvatar(int index);
  void ShowAvatars(int first);
  void ScrollNames();
  void SelectAvatar(int index);                               // shows the avatar in the first slot, selected
  void SetAvatarScale(int slot);                              // enlarges the selected avatar
  void OnSetNameSuccess(Row<DServerCall> item, int error);    // the answer to the name; in spite of its name, also an error
  void OnSetAvatarSuccess(Row<DServerCall> item, int error);  // the same for the avatar
  void Finish();                                              // the player has a name now

  engine::Ref<KovraToggleController> toggleName;
  engine::Ref<KovraToggleController> toggleAvatar;
  std::vector<engine::Ref<engine::TextLabel>> namesText;    // a label for each slot
  std::vector<engine::Ref<engine::TextLabel>> namesTextOn;  // shown instead while the slot is selected
  std::vector<engine::Ref<engine::RawImage>> avatarImages;
  engine::Ref<MoreAvatarsModule> moreAvatarsModule;
  engine::Ref<KovraButton> btnRandomise;
  engine::Ref<KovraButton> btnNext;  // confirms name and avatar
  engine::Ref<KovraButton> btnBack;  // closes the popup

  static engine::Static<int> pageIndex;  // next page to request; continues when the popup opens again, until the player has a name
  engine::Value::List namesList;
  int nameIndex = -1;            // index in namesList of the name in the first slot; -1 until names are shown
  int selectedNameIndex = -1;    // slot of the selected name
  int selectedAvatarIndex = -1;  // index of the selected avatar among all avatars
  int avatarIndexOffset = 0;     // index of the avatar in the first slot among all avatars
  int namesCycledCount = 0;      // names that the player has looked through, for analytics
  bool fetchingNames = false;
  bool fetchFailedFirstAttempt = false;  // the next failure will be reported
  bool backButtonAllowed = true;
  bool userHasConfirmed = false;
};

}  // namespace UI::Popups
