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

struct RacesRefreshOptions {
  bool skippedRace = false;  // the player has skipped a race, so the next one is unlocked with an animation
};

// The scrolling road of a series. A series is a ladder with rounds of races. Here, rounds are called chapters, and races levels. In
// portrait the road zigzags downwards; in landscape, chapters and races alternate above and below it.
//   RacesChaptersModule.cpp            layout and clicks
//   RacesChaptersModuleAnimations.cpp  the animations that play when the road opens
class RacesChaptersModule : public UIModule {
 public:
  // From the middle of a race's card to that of the next one, along the road, in units. This is also the distance between the tabs
  // of the races on a chapter's line, see RacesChapterItem.
  static constexpr float LEVEL_ITEM_GAP = 331;

  void SetData(const engine::Shared<SpecialEventInfo>& to) { series = to; }
  void Refresh(RacesRefreshOptions options = {});  // rebuilds all items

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

  // ---- the items; distance: from the start of the road, in units
  void Build();       // creates all items, and plays the opening animation
  float BuildRoad();  // returns its length
  void RemoveItems();
  Chapter AddChapter(Row<DLadderRound> round, int index, RoadSide side, float distance);
  // Adds the races and the reward of an open chapter, and returns the distance at which the next chapter begins.
  float AddLevelsAndReward(Chapter chapter, int chapterIndex, RoadSide chapterSide, float distance);
  void AddLevel(Row<DRace> race, Row<DLadderRound> round, RoadSide side, float distance);
  void AddReward(Row<DLadderRound> round, int index, RoadSide side, float distance);
  void ScrollTo(engine::RectTransform& item, float duration = 0);  // scrolls the item to the centre; duration: s

  // ---- clicks
  // Explains why the pressed item can't be opened. id: of the item; if a text with this id is still visible, that text is restarted
  // instead of adding a second text. position: in pixels
  void ShowFloatingText(const std::string& id, const std::string& text, engine::Vector2 position) const;
  void OnLevelClick(Level item);
  void OnRewardClick(Reward item);
  void OnChapterTimerExpired(Chapter item);
  void OnOrientationChanged(bool isPortrait);
  void Track(const std::vector<std::string>& labels) const;

  // ---- opening animations
  engine::Routine PlayOpening();           // plays one of the next four, with locked input
  engine::Routine AnimateSnapToCase();     // scrolls to the unclaimed case
  engine::Routine AnimateUnlock();         // scrolls to the next race and unlocks it
  engine::Routine AnimateSnapToCurrent();  // scrolls from the last completed race to the next one
  engine::Routine AnimateInitialUnlock();  // unlocks the first race of a new series
  engine::Routine ScrollToAndUnlock(Level level);
  Level GetNextAvailableLevel() const;  // the race to drive next: the last one that is unlocked; null without races
  Level GetLevelByRace(Row<DRace> race) const;
  Chapter GetChapterByRound(Row<DLadderRound> round) const;
  void AnimateNextItemSheen();  // the border of the next race shines until it is completed

  // How the player has just completed a race, if at all. The next race is then unlocked with an animation.
  enum class CompletedRace { None, Won, Skipped };

  engine::Shared<SpecialEventInfo> series;
  CompletedRace completedRace = CompletedRace::None;
  std::vector<Chapter> chapters;
  std::vector<Level> levels;
  std::vector<Reward> rewards;
  Reward claimableCase;

  engine::Ref<ScrollRectNoMultiTouch> scrollRect;
  engine::Ref<engine::RectTransform> container;
  engine::Ref<engine::RawImage> eventImage;
  engine::Ref<engine::TextLabel> carLabel;
  engine::Ref<RacesChapterItem> baseChapterItem;
  engine::Ref<RacesLevelItem> baseLevelItem;
  engine::Ref<RacesRewardItem> baseRewardItem;
};
