#pragma once
#include <string>
#include <vector>
#include "engine/core/Routine.h"
#include "game/meta/events/SpecialEventInfo.h"
#include "toolkit/framework/UIModule.h"
#include "ui/events/RoadSide.h"

class RacesChapterItem;
class RacesLevelItem;
class RacesRewardItem;
class ScrollRectNoMultiTouch;
namespace engine {
class RawImage;
class TextLabel;
}  // namespace engine

// The scrolling road of a series. A series is a ladder with rounds of races. Here, rounds are called chapters, and races levels. In
// portrait the road zigzags downwards; in landscape, chapters and races alternate above and below it.
//   RacesChaptersModule.cpp            opening, closing and clicks
//   RacesChaptersModuleRoad.cpp        the items along the road
//   RacesChaptersModuleAnimations.cpp  the animations that play when the road opens
class RacesChaptersModule : public UIModule {
 public:
  // From the middle of a race's card to that of the next one, along the road, in units. This is also the distance between the tabs
  // of the races on a chapter's line, see RacesChapterItem.
  static constexpr float LEVEL_ITEM_GAP = 331;

  void SetData(const engine::Shared<SpecialEventInfo>& to) { series = to; }  // call it before the module opens
  void OnRaceSkipped();                                                      // unlocks the next race with an animation

  void AtCreation() override;
  void AtDestruction() override;
  void AtEnable() override;
  void AtDisable() override;
  void EachFrame() override;
  void Declare(engine::Declaration& d) override;

 protected:
  void OnOpen() override;
  void OnClose() override;

 private:
  using Chapter = engine::Ref<RacesChapterItem>;
  using Level = engine::Ref<RacesLevelItem>;
  using Reward = engine::Ref<RacesRewardItem>;
  // How the player has just completed a race, if at all. The next race is then unlocked with an animation.
  enum class CompletedRace { None, Won, Skipped };

  void Refresh(CompletedRace completedRace);  // builds the road again, and plays an opening animation
  void OnOrientationChanged(bool isPortrait);

  engine::Shared<SpecialEventInfo> series;
  engine::Ref<engine::RawImage> eventImage;
  engine::Ref<engine::TextLabel> carLabel;
  engine::Ref<ScrollRectNoMultiTouch> scrollRect;
  engine::Ref<engine::RectTransform> container;  // contains the road

  // ---- clicks
  void OnLevelClick(Level item);
  void OnRewardClick(Reward item);
  void OnChapterTimerExpired(Chapter item);
  // Explains why the pressed item can't be opened. id: of the item; if a text with this id is still visible, that text is restarted
  // instead of adding a second text. position: in pixels
  void ShowFloatingText(const std::string& id, const std::string& text, engine::Vector2 position) const;
  void Track(const std::vector<std::string>& labels) const;

  // ---- the road; distance: from its start, in units
  void Build();
  float AddItems();  // returns the length of the road
  void RemoveItems();
  Chapter AddChapter(Row<DLadderRound> round, int index, RoadSide side, float distance);
  // Adds the races and the reward of an open chapter, and returns the distance at which the next chapter begins.
  float AddLevelsAndReward(Chapter chapter, int chapterIndex, RoadSide chapterSide, float distance);
  void AddLevel(Row<DRace> race, Row<DLadderRound> round, RoadSide side, float distance);
  void AddReward(Row<DLadderRound> round, int chapterIndex, RoadSide side, float distance);
  void ScrollTo(engine::RectTransform& item, float duration = 0);  // scrolls the item to the centre; duration: s

  std::vector<Chapter> chapters;
  std::vector<Level> levels;
  std::vector<Reward> rewards;
  Reward claimableCase;  // one of the rewards; null if there is none to claim
  engine::Ref<RacesChapterItem> baseChapterItem;
  engine::Ref<RacesLevelItem> baseLevelItem;
  engine::Ref<RacesRewardItem> baseRewardItem;

  // ---- opening animations
  engine::Routine PlayOpening(CompletedRace completedRace);    // plays one of the next four, with locked input
  engine::Routine AnimateSnapToCase();                         // scrolls to the unclaimed case
  engine::Routine AnimateUnlock(CompletedRace completedRace);  // scrolls to the next race and unlocks it
  engine::Routine AnimateSnapToCurrent();                      // scrolls from the last completed race to the next one
  engine::Routine AnimateInitialUnlock();                      // unlocks the first race of a new series
  engine::Routine ScrollToAndUnlock(Level level);
  Level GetNextAvailableLevel() const;  // the race to drive next: the last one that is unlocked; null without races
  Level GetLevelByRace(Row<DRace> race) const;
  Chapter GetChapterByRound(Row<DLadderRound> round) const;
  void AnimateNextItemSheen();  // the border of the next race shines until it is completed
};
