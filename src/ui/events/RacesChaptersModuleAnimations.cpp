#include "engine/animation/Tween.h"
#include "game/data/sheets/audio/sounds.h"
#include "toolkit/framework/Fader.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/framework/UIScreenManager.h"
#include "ui/events/RacesChapterItem.h"
#include "ui/events/RacesChaptersModule.h"
#include "ui/events/RacesLevelItem.h"
#include "ui/events/RacesRewardItem.h"

using namespace engine;

// Durations in s
constexpr float initialPause = .75f;          // lets the player see the road first
constexpr float initialPauseAfterSkip = .2f;  // the player has seen the road already
constexpr float scrollDuration = 1.6f;
constexpr float pauseBeforeFlash = .15f;
constexpr float flashDuration = .5f;

Routine RacesChaptersModule::PlayOpening(CompletedRace completedRace) {
  const UIInputLockScope lock(/*lockInput=*/true);
  if (series->ClaimableCase()) {
    co_await AnimateSnapToCase();
    co_return;
  }

  // The next race is new if the player has just completed a race, or claimed the case of the previous chapter.
  const bool hasJustClaimed = bool(series->ClaimedCase());
  series->ClearClaimedCase();
  const Level next = GetNextAvailableLevel();
  const bool isNextNew = (hasJustClaimed || completedRace != CompletedRace::None) && next && !next->IsCompleted();
  if (isNextNew) co_await AnimateUnlock(completedRace);
  else if (series->GetTotalProgress() > 0) co_await AnimateSnapToCurrent();
  else co_await AnimateInitialUnlock();
}

// Unlocks the first race of a new series.
Routine RacesChaptersModule::AnimateInitialUnlock() {
  const Level next = GetNextAvailableLevel();
  if (!next) co_return;
  next->ShowLocked();
  GetChapterByRound(next->Round())->StartAnimateUnlock(next->Race());
  if (IsPortrait()) container->SetAnchoredPosition({container->AnchoredPosition().x, 0});  // scrolls to the road's start at the top
  co_await Seconds(initialPause);
  co_await ScrollToAndUnlock(next);
}

// Scrolls from the last completed race to the next one.
Routine RacesChaptersModule::AnimateSnapToCurrent() {
  const Level next = GetNextAvailableLevel();
  const Level last = GetLevelByRace(series->SpecialEvent()->GetLastCompletedRace());
  if (!next || !last) co_return;  // there is nothing to scroll from or to
  ScrollTo(last->rect);
  AnimateNextItemSheen();
  co_await Seconds(initialPause);
  ScrollTo(next->rect, scrollDuration);
  co_await Seconds(scrollDuration);
}

// Scrolls from the last completed race to the case that can be claimed.
Routine RacesChaptersModule::AnimateSnapToCase() {
  const Level last = GetLevelByRace(series->SpecialEvent()->GetLastCompletedRace());
  if (!last || !claimableCase) co_return;
  const Chapter chapter = GetChapterByRound(last->Round());
  chapter->StartAnimateSnapToCase();
  ScrollTo(last->rect);
  co_await Seconds(initialPause);
  ScrollTo(claimableCase->rect, scrollDuration);
  chapter->AnimateSnapToCase(claimableCase, scrollDuration);
  co_await Seconds(scrollDuration);
}

// Returns true while the loading screen, the spinner or the fader hides the road, as after a race.
static bool IsScreenCovered() {
  const auto loadingScreen = UIScreenManager::GetScreen(UIScreenType::Loading);
  return (loadingScreen && loadingScreen->object->IsActive()) || UI::Spinner::IsTransitioning() || UI::Fader::IsFading();
}

// Scrolls from the last completed race to the next one, and unlocks it.
Routine RacesChaptersModule::AnimateUnlock(CompletedRace completedRace) {
  const Level next = GetNextAvailableLevel();
  const Level last = GetLevelByRace(series->SpecialEvent()->GetLastCompletedRace());
  if (!next || !last || next == last) co_return;
  GetChapterByRound(next->Round())->StartAnimateUnlock(next->Race());
  next->ShowLocked();
  ScrollTo(last->rect);
  while (IsScreenCovered()) co_await NextFrame();
  const bool wasSkipped = completedRace == CompletedRace::Skipped;
  if (!wasSkipped) Data_Audio::sounds().UIGameSetupRaceCompleted()->Play();
  co_await Seconds(wasSkipped ? initialPauseAfterSkip : initialPause);
  co_await ScrollToAndUnlock(next);
}

Routine RacesChaptersModule::ScrollToAndUnlock(Level level) {
  ScrollTo(level->rect, scrollDuration);
  GetChapterByRound(level->Round())->AnimateUnlock(level->Race(), scrollDuration);
  co_await Seconds(scrollDuration + pauseBeforeFlash);
  level->AnimateState();
  co_await Seconds(flashDuration);
  AnimateNextItemSheen();
}

void RacesChaptersModule::AnimateNextItemSheen() {
  if (const Level next = GetNextAvailableLevel(); next && !next->IsCompleted()) next->AnimateSheenBorder();
}

// ---- lookup

RacesChaptersModule::Level RacesChaptersModule::GetNextAvailableLevel() const {
  Level next = levels.empty() ? nullptr : levels.front();
  for (auto& level : levels) {
    if (level->IsLocked()) break;
    next = level;
  }
  return next;
}
RacesChaptersModule::Level RacesChaptersModule::GetLevelByRace(Row<DRace> race) const {
  for (auto& level : levels)
    if (level->Race() == race) return level;
  return nullptr;
}
RacesChaptersModule::Chapter RacesChaptersModule::GetChapterByRound(Row<DLadderRound> round) const {
  for (auto& chapter : chapters)
    if (chapter->Round() == round) return chapter;
  return nullptr;
}
