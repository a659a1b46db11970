#include "ui/events/RacesChapterItem.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "toolkit/framework/UIExtension.h"
#include "toolkit/widgets/StringHelpers.h"
#include "ui/events/RacePicture.h"
#include "ui/events/RacesLevelTab.h"

using namespace engine;

REGISTER(RacesChapterItem);

void RacesChapterItem::Declare(Declaration& d) {
  RectPart::Declare(d);
  FIELD(chapterPanel);
  FIELD(sidePanel);
  FIELD(line);
  FIELD(lineCompletion);
  FIELD(rewardTab);
  FIELD(rewardTabFill);
  FIELD(lockIcon);
  FIELD(border);
  FIELD(container);
  FIELD(chapterBackground);
  FIELD(chapterLockedBackground);
  FIELD(timer);
  FIELD(chapterLabel);
  FIELD(timerLabel);
  FIELD(sideBackground);
  FIELD(baseTab);
}

void RacesChapterItem::AtDestruction() {
  CountdownTimersManager::RemoveTimer(countdown);
  Assets::UnloadResourcesTexture(sideBackground);
}

void RacesChapterItem::Initialize(const SpecialEventInfo& series, Row<DLadderRound> newRound, int index, RoadSide newSide) {
  round = newRound;
  side = newSide;
  const bool isLocked = !round->ladder->IsRoundUnlocked(round);
  chapterLabel->SetText(StringHelpers::TwoDigits(index + 1));
  chapterBackground->SetActive(!isLocked);
  chapterLockedBackground->SetActive(isLocked);
  if (IsPortrait()) ArrangeInPortrait();
  else ArrangeInLandscape(isLocked);

  sidePanel->object->SetActive(isLocked);
  line->object->SetActive(!isLocked);
  if (isLocked) return ShowLock(series);
  SetUpLine();
  // If a case waits, the line ends at the last race for now: an animation fills the rest.
  SetLineCompletion(series.IsCaseClaimable(round) ? LineEnd::LastCompletedRace : LineEnd::NextStop);
}

// ---- layout; lengths are in units, most of them chosen by eye

void RacesChapterItem::ArrangeInPortrait() {
  const bool isRight = side == RoadSide::RightOrAbove;
  UIExtension::SetX(sidePanel, isRight ? 0 : chapterPanel->Size().x);
  UIExtension::SetX(chapterPanel, isRight ? sidePanel->Size().x : 0);
  border->SetLocalScale({isRight ? -1.f : 1.f, 1, 1});  // the border's picture is made for chapters on the left
}

// A chapter in landscape, on either side of the road:
//    open, above        open, below        locked, above      locked, below
//   +---------+                            +---------+
//   | chapter |         ---- line ----     | chapter |        [ picture ]
//   +---------+         +---------+        +---------+        +---------+
//   ---- line ----      | chapter |        [ picture ]        | chapter |
//                       +---------+                           +---------+
void RacesChapterItem::ArrangeInLandscape(bool isLocked) {
  const bool isAbove = side == RoadSide::RightOrAbove;
  const Vector2 size = chapterPanel->Size();
  if (!isLocked) {
    constexpr float chapterAboveY = 273, chapterBelowY = -80;
    return chapterPanel->SetPlace({.position = {0, isAbove ? chapterAboveY : chapterBelowY}, .size = size});
  }

  const Vector2 pictureSize(size.x, size.y / 2);
  const float upperY = (size.y + pictureSize.y) / 2;  // the lower part is at 0, in the middle of the item
  chapterPanel->SetPlace({.position = {0, isAbove ? upperY : 0}, .size = size});
  sidePanel->SetPlace({.position = {0, isAbove ? 0 : upperY}, .size = pictureSize});
  lockIcon->SetLocalScale(.75f);
  rect.SetLocalScale(.95f);
}

// ---- locked chapters

void RacesChapterItem::ShowLock(const SpecialEventInfo& series) {
  ShowRacePicture(sideBackground, round->races.at(0), series);
  sideBackground->SetShader("Interface/Grey");

  const bool isUpcoming = !series.IsRoundAvailable(round);  // otherwise, the player has to complete the previous chapter first
  timer->SetActive(isUpcoming);
  if (isUpcoming)
    CountdownTimersManager::SetTimer(countdown, series.GetTimeRoundIsActive(round),
        {.label = timerLabel, .onTimerExpired = To(this, [this] { OnTimerExpired(this); })});
}
