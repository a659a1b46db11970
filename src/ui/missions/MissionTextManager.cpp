/*
 * Picks the texts for the missions button from the profile. Each update starts from nothing:
 * ResetUI hides and forgets the texts, AddText collects those that apply, and StartRotating
 * alternates between them. Claimable rewards suppress the other texts. The bouncing count restarts
 * itself, so it has to be killed when it is hidden or the component is disabled.
 */
#include "ui/missions/MissionTextManager.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "game/data/sheets/ui/Copy/Home.h"
#include "game/data/sheets/ui/Copy/Popup.h"
#include "game/data/sheets/ui/NotificationsCopy.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGiftsData.h"
#include "game/profile/UserMissionsData.h"
#include "game/profile/UserTutorialData.h"

using namespace engine;

namespace UI::Home {

REGISTER(MissionTextManager);

void MissionTextManager::Declare(Declaration& d) {
  RotatingTextManager::Declare(d);
  FIELD(earnGold);
  FIELD(newMissions);
  FIELD(claim);
  FIELD(claimCountContainer);
  FIELD(claimCountLabel);
  FIELD(sheenBorderContainer);
}

// Example: 2 unclaimed missions and a claimable case give 3. A claimable gift makes it 4, but only
// after the tutorial.
int MissionTextManager::CountClaimable() {
  const UserData& user = Storage::User();
  int count = int(user.MissionsData().GetAllUnclaimedMissions().size());
  if (user.CaseData().IsMissionCaseClaimable()) ++count;
  if (user.GiftsData().IsNextGiftClaimable() && user.TutorialData().HasCompletedTutorial()) ++count;
  return count;
}

// Returns the first line of the notification about new missions, which is a heading.
static std::string NewMissionsText() {
  const std::string notification = Data_UI::NotificationsCopy().notificationMissionsAvailable()->copy();
  // Without a line break, find returns npos, and substr keeps the whole text.
  return notification.substr(0, notification.find('\n'));
}

void MissionTextManager::AddText(Ref<RaceModuleButtonText> text, const std::string& copy) {
  text->object->SetActive(true);
  text->SetText(copy);
  buttonTexts.push_back(text);
}

void MissionTextManager::ResetUI() {
  buttonTexts.clear();
  for (auto& text : {earnGold, newMissions, claim}) text->object->SetActive(false);
  claimCountContainer->object->SetActive(false);
  sheenBorderContainer->SetActive(false);
  Tween::KillAll(claimCountContainer);
}

void MissionTextManager::UpdateStates() {
  ResetUI();
  // Leaves the button without texts, since ResetUI has already hidden them.
  if (!UserTutorialData::AreMissionsUnlocked()) return;
  if (const int claimable = CountClaimable(); claimable > 0) {
    AddText(claim, UICopy::Popup_Missions_Claim()->copy());
    claimCountContainer->object->SetActive(true);
    sheenBorderContainer->SetActive(true);
    claimCountLabel->SetText(std::to_string(claimable));
    TweenAlertElement();
  } else {
    const UserMissionsData& missions = Storage::User().MissionsData();
    AddText(earnGold, UICopy::Home_Mission_Default()->copy());
    // Missions that are ready count only if a slot is free to take them.
    const bool areMoreComing = missions.AreNewMissionsReady() && !missions.AreAllSlotsFull();
    if (Storage::User().TutorialData().HasCompletedTutorial() && (missions.AreAnyMissionsUnseen() || areMoreComing))
      AddText(newMissions, NewMissionsText());
  }
  StartRotating();
}

void MissionTextManager::TweenAlertElement() {
  // A killed punch can leave the scale somewhere in between. Each round waits 2 s, bounces for .5
  // s and then calls this method again.
  claimCountContainer->SetLocalScale(1);
  Tween::PunchScale(claimCountContainer, Vector3(.25f), .5f, {.vibrato = 4})
      ->SetDelay(2)
      ->SetUnscaled()
      ->OnComplete(To<&MissionTextManager::TweenAlertElement>(this));
}
void MissionTextManager::AtDisable() { Tween::KillAll(claimCountContainer); }

}  // namespace UI::Home
