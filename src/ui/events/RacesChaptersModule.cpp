/*
 * Opens and closes the road of a series and answers clicks on its items. SetData has to come
 * before OnOpen, which reads the series at once. Opening, a skipped race, a rotation and an
 * expired chapter countdown lead to Refresh, which builds the road anew and starts one opening
 * routine, chosen by how a race was just completed. Clicks either go on to the series (a race
 * starts, a case is claimed) or show a floating text that explains the refusal.
 */
#include "ui/events/RacesChaptersModule.h"
#include "engine/animation/Tween.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/window/Screen.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/common/Tracking.h"
#include "game/data/sheets/ui/Copy/FloatingText.h"
#include "game/profile/Profile.h"
#include "game/profile/UserProgressData.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/framework/AnimationHelper.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "toolkit/lists/ScrollRectNoMultiTouch.h"
#include "toolkit/widgets/FloatingText.h"
#include "toolkit/widgets/StringHelpers.h"
#include "ui/events/RacesChapterItem.h"
#include "ui/events/RacesLevelItem.h"
#include "ui/events/RacesRewardItem.h"
#include "ui/home/Header.h"

using namespace engine;

REGISTER(RacesChaptersModule);

void RacesChaptersModule::Declare(Declaration& d) {
  UIModule::Declare(d);
  FIELD(scrollRect);
  FIELD(container);
  FIELD(eventImage);
  FIELD(carLabel);
  FIELD(baseChapterItem);
  FIELD(baseLevelItem);
  FIELD(baseRewardItem);
}

// The texture loaded here is kept until AtDestruction, so closing and reopening the module doesn't
// load it again.
void RacesChaptersModule::AtCreation() {
  UIModule::AtCreation();
  baseChapterItem->object->SetActive(false);
  baseLevelItem->object->SetActive(false);
  baseRewardItem->object->SetActive(false);
  eventImage->SetTexture(Assets::LoadTexture(ResourceDirectory::uiLiveEvents, "HeroEscort_LadderTop"));  // shared by all series
}

void RacesChaptersModule::AtDestruction() {
  Assets::UnloadResourcesTexture(eventImage);
  UIModule::AtDestruction();
}

void RacesChaptersModule::AtEnable() {
  ResponsiveOrientationTrigger::OnChanged.Add<&RacesChaptersModule::OnOrientationChanged>(this);
}

void RacesChaptersModule::AtDisable() {
  ResponsiveOrientationTrigger::OnChanged.Remove<&RacesChaptersModule::OnOrientationChanged>(this);
}

// ---- opening and closing

// Returns true if the player comes from a race of a series and has won it.
static bool HasJustWon(const UserProgressData& progress) {
  const Row<DGameMode> mode = progress.previousGameMode;
  const bool wasSeries = mode && mode->GameMode() == eGameMode::SpecialEvent;
  return wasSeries && progress.previousRace && progress.didWinRaceSinceMenu;
}

void RacesChaptersModule::OnOpen() {
  UIModule::OnOpen();
  UI::Header::SetInfoPanelVisible(true);
  UserProgressData& progress = Progress();
  // Has to be read before the next line clears the flag. The flag is cleared so that the same win
  // doesn't play the unlock again at the next opening.
  const bool hasJustWon = HasJustWon(progress) && series->GetTotalProgress() > 0;
  progress.didWinRaceSinceMenu = false;
  progress.currentGameMode = series->GameMode();

  const Row<DCar> car = series->SpecialEvent()->EventCar();
  carLabel->SetText(car ? car->NameSplit() : "");
  Refresh(hasJustWon ? CompletedRace::Won : CompletedRace::None);
  Track({"Chapter", std::to_string(series->CurrentRoundIndex() + 1)});
}

void RacesChaptersModule::OnClose() {
  UI::Header::SetInfoPanelVisible(true, {.showOnlyCashAndGold = !IsPortrait()});  // back to the header of the Events tab
  UIModule::OnClose();
  // The opening routine works with the items of the road, so it ends before they are removed.
  StopRoutines();
  RemoveItems();
  Track({"SpecialEvent", series->ID(), "Close"});
}

void RacesChaptersModule::Refresh(CompletedRace completedRace) {
  Build();
  // An opening that still runs would otherwise go on beside the new one.
  StopRoutines();
  StartRoutine(PlayOpening(completedRace));
}

void RacesChaptersModule::OnRaceSkipped() { Refresh(CompletedRace::Skipped); }

void RacesChaptersModule::OnOrientationChanged(bool) {
  // The listener is tied to being enabled, not to being open, so a rotation can arrive while there
  // is no road to rebuild.
  if (!IsOpen()) return;
  Tween::KillAll(container);
  Refresh(CompletedRace::None);  // the next race stays unlocked, and isn't unlocked with an animation again
  UI::Header::SetInfoPanelVisible(true);
}

// ---- clicks

// Shows the text above the pressed item, but low enough to be read before it floats out of the scroll view.
void RacesChaptersModule::ShowFloatingText(const std::string& id, const std::string& text, Vector2 position) const {
  constexpr float floatingHeight = FloatingText::DISTANCE + 40;  // units, including half of the text's height
  constexpr float offsetAboveItem = 50;                          // pixels
  const engine::RectTransform& scrollArea = scrollRect->rect;
  // The height is in units, so it is subtracted before the conversion to pixels; offsetAboveItem
  // is added to a pixel position. With maxY = 920, an item at y = 900 gets its text at 920 instead
  // of 950.
  const float maxY = scrollArea.ToScreen()(scrollArea.Rect().max - Vector2(0, floatingHeight)).y;
  AnimationHelper::AnimateFloatingText(
      id, text, {position.x, std::min(position.y + offsetAboveItem, maxY)}, &RectOf(*scrollRect->object->Parent()));
}

void RacesChaptersModule::OnLevelClick(Level item) {
  Data_Audio::sounds().UIGameSetupRaceClick()->Play();
  const Vector2 textPosition(float(Screen::Width()) / 2, item->rect.Position().y);
  // Returns before SetAsCurrentRace, so a click on a locked race leaves the current race as it
  // was. The prefix keeps the text's id apart from the round ids that OnRewardClick uses.
  if (item->IsLocked()) return ShowFloatingText("race" + item->Race()->id, UICopy::FloatingText_RaceLocked()->copy(), textPosition);
  item->Race()->SetAsCurrentRace();
  series->GameMode()->ShowCarSelectAndStartRace(item->Race());
}

void RacesChaptersModule::OnRewardClick(Reward item) {
  if (item->IsClaimable()) return series->ClaimCase();
  // The index counts from 0, so the reward with index 0 names chapter 1, as the chapter's own
  // label does.
  const std::string chapter = StringHelpers::TwoDigits(item->Index() + 1);
  ShowFloatingText(item->Round()->id, UICopy::FloatingText_Races_Reward()->Vars(chapter), Vector2(item->rect.Position()));
}

void RacesChaptersModule::OnChapterTimerExpired(Chapter) {
  // If the series is no longer in progress when the countdown ends, the road stays as it is.
  if (series->IsInProgress()) Refresh(CompletedRace::None);
}

void RacesChaptersModule::Track(const std::vector<std::string>& labels) const {
  Data_Common::Tracking().Hero_Escort()->LogEvent({.category = {"SpecialEvent"}, .action = {"Press"}, .label = labels});
}
