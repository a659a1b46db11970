#pragma once
#include <vector>
#include "engine/core/Value.h"
#include "game/profile/server/DServerCall.h"
#include "toolkit/framework/UIPopupBase.h"
#include "toolkit/widgets/KovraButton.h"
#include "toolkit/widgets/Toggles.h"
#include "ui/account/MoreAvatarsModule.h"

namespace UI::Popups {

// Lets the player choose an avatar, and one of the names that the server offers.
class NameGeneratorPopup : public UIPopupBase {
 public:
  static constexpr int SlotCount = 3;       // number of names that are visible at once; the same number of avatars
  static constexpr int MaxNames = 44;       // limit of namesList, beyond which names that the player has seen are removed
  static constexpr int NamesToRemove = 15;  // maximum number of names removed at a time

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

  // ---- names
  void GetNames();  // requests the next page from the server
  void OnPageReturned(Row<DServerCall> item, int error);
  void RetryOrReportError(Row<DServerCall> item, int error);
  void AddNames(const engine::Value::List& names);
  void OnFailureSeen();
  void ShowNextNames();  // moves the names up by one slot, if there is a further name
  void ScrollNames();    // animates that movement
  void OnPressSelectName(int slot);

  // ---- avatars
  int AvatarIn(int slot) const;           // index of the avatar; the first one follows the last
  void ShowAvatars(int first);            // fills the slots, beginning with this avatar
  void SelectAvatar(int index);           // shows the avatar in the first slot, and selects it
  void SetAvatarScale(int selectedSlot);  // enlarges the selected avatar
  void OnPressChangeAvatar(int slot);

  // ---- confirmation; the server's answers may also be errors
  void OnSetNameSuccess(Row<DServerCall> item, int error);
  void OnSetAvatarSuccess(Row<DServerCall> item, int error);
  void Finish();  // called once the player has a name

  // ---- set by the template
  engine::Ref<KovraToggleController> toggleName;
  engine::Ref<KovraToggleController> toggleAvatar;
  std::vector<engine::Ref<engine::TextLabel>> namesText;    // a label for each slot
  std::vector<engine::Ref<engine::TextLabel>> namesTextOn;  // a second label for each slot, shown while the slot is selected
  std::vector<engine::Ref<engine::RawImage>> avatarImages;
  engine::Ref<MoreAvatarsModule> moreAvatarsModule;
  engine::Ref<KovraButton> btnRandomise;
  engine::Ref<KovraButton> btnNext;  // confirms name and avatar
  engine::Ref<KovraButton> btnBack;  // closes the popup

  // ---- names. The server sends them in pages. SlotCount of them are visible, the first one in slot 0.
  static engine::Static<int> pageIndex;  // next page to request; continues when the popup opens again, until the player has a name
  engine::Value::List namesList;         // the names received from the server
  int nameIndex = -1;                    // index in namesList of the name in slot 0; -1 until names are shown
  int selectedNameIndex = -1;            // slot of the selected name
  int namesCycledCount = 0;              // names that the player has looked through, for analytics
  bool fetchingNames = false;
  bool fetchFailedFirstAttempt = false;  // a failed request has been repeated; the next failure is shown to the player

  // ---- avatars. Indices count all built-in avatars, from 0.
  int avatarIndexOffset = 0;     // the avatar in slot 0
  int selectedAvatarIndex = -1;  // the selected avatar

  bool backButtonAllowed = true;
  bool userHasConfirmed = false;
};

}  // namespace UI::Popups
