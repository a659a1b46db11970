#pragma once
#include "engine/core/Routine.h"
#include "game/meta/events/SpecialEventInfo.h"
#include "toolkit/framework/UIModule.h"

class RacesChapterItem;
class RacesLevelItem;
class RacesRewardItem;
class ScrollRectNoMultiTouch;
namespace engine {
class RawImage;
class TextLabel;
}  // namespace engine

// The scrolling road of a series. Down an upright screen it zigzags; along a wide one chapters and races alternate above and below.
//   RacesChaptersModule.cpp            what stands where, and what a press does
//   RacesChaptersModuleAnimations.cpp  how each opening moves to what is next
class RacesChaptersModule : public UIModule {
 public:
  void SetData(const engine::Shared<SpecialEventInfo>& to) { series = to; }
  void Refresh(bool skippedRace);  // builds everything anew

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
  static constexpr float LEVEL_ITEM_GAP = 331;  // units

  // ---- the items; at: how far along the road
  void Build();
  float BuildPortrait();  // gives the length of the road
  float BuildLandscape();
  void RemoveItems();
  Chapter AddChapter(Row<DLadderRound> round, int index, int side, float at);
  float AddLevels(Row<DLadderRound> round, int& side, float at);  // and where the road goes on
  void AddReward(Row<DLadderRound> round, int index, int side, float at, bool isClaimable);
  bool IsClaimable(Row<DLadderRound> round) const { return series->ClaimableCase() && series->ClaimableCaseRound() == round; }
  void SnapToRect(engine::RectTransform& item, float duration);  // into the middle; s

  // ---- what a press does
  void Answer(const std::string& id, const std::string& text, engine::Vector2 at) const;  // to a press that can't lead on; pixels
  void OnLevelClick(Level item);
  void OnRewardClick(Reward item);
  void OnChapterTimerExpired(Chapter item);
  void OnShapeChanged(bool isPortrait);
  void Track(const std::vector<std::string>& labels) const;

  // ---- openings
  engine::Routine Open();                  // with the input locked
  engine::Routine AnimateInitialUnlock();  // the first race, for whoever has just come
  engine::Routine AnimateSnapToCurrent();  // from the last race to the next
  engine::Routine AnimateSnapToCase();     // to the case that waits
  engine::Routine AnimateUnlock();         // the next race opens
  engine::Routine RideToAndUnlock(Level level);
  Level GetNextAvailableLevel() const;  // none: there are no races
  Level GetLevelByRace(Row<DRace> race) const;
  Chapter GetChapterByRound(Row<DLadderRound> round) const;
  void AnimateNextItemSheen();

  engine::Shared<SpecialEventInfo> series;
  bool lastLevelUnlocked = false, skippedRace = false;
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
