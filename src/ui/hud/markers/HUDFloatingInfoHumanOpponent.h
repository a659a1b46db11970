#pragma once
#include "engine/core/Pointers.h"
#include "ui/hud/HUDStrings.h"
#include "ui/hud/markers/HUDFloatingInfo.h"

class DGhost;

namespace UI {

// The panel of a car that replays another player's race: name, avatar and leaderboard rank. For the car right behind the player,
// the panel is pinned to the lower edge of the screen and shows the distance.
class HUDFloatingInfoHumanOpponent : public HUDFloatingInfo {
 public:
  // Which elements are visible, depending on the position of the car.
  struct State {
    bool root, name, avatar, distance, arrow;
  };
  // By the car's distance, ahead of the camera or behind it. Closest: the next car in the ranking, before or after the player.
  static const State RearFar, RearClosest, FrontCloseClosest, FrontClose, FrontMidClosest, FrontMid, PositionOnly;

  void SetState(const State& state, bool force);  // force: at once; otherwise at most one change in 0.1 s
  void SetVisible(bool visible);
  void SetNameVisible(bool visible);
  void SetDistanceVisible(bool visible);
  void SetAvatarVisible(bool visible);
  void SetArrowVisible(bool visible);
  void UpdateDistanceValue(float distance, bool force);  // m
  void UpdateDistanceUnits();
  void UpdateRacePosition(int rank, bool force);  // negative: hidden
  void UpdateRacePositionValueFromChallengeInfo(bool force);
  bool IsClosestRacePositionInFrontOfPlayer() const;
  bool IsClosestRacePositionBehindOfPlayer() const;
  bool IsClosestRacePositionToPlayer() const {
    return IsClosestRacePositionInFrontOfPlayer() || IsClosestRacePositionBehindOfPlayer();
  }
  void OnAvatarTextureLoaded(engine::Ref<engine::Texture> texture, bool isResource);  // isResource: it has to be unloaded

  void AtCreation() override;
  void Declare(engine::Declaration& d) override;

 protected:
  void OnBinding(Car car) override;
  void OnUnbinding(Car car) override;
  void OnDestroyed() override;
  void OnInitialize() override;
  void OnUpdate() override;
  void OnCameraUpdated() override;

 private:
  static constexpr float DistanceUpdateInterval = .05f, StateChangeMinInterval = .1f, ElementFadeDuration = .2f;  // s
  void UpdateFollowsPlayer();
  const State& StateAhead() const;
  float LowerEdge() const;  // pixels
  bool IsBelowPicture() const;
  void PinToLowerEdge();
  void SmoothPosition();
  void UnloadAvatar();
  template <class T> void FadeElement(engine::Ref<T> element, bool visible, float delay = 0);

  const State* mActiveState = nullptr;
  engine::Shared<DGhost> mGhostData;
  bool mUseMetricUnits = false;
  float mLastDistanceUpdateTime = 0;              // s of game time
  double mLastStateChangeTime = 0;                // s of real time
  engine::Vector2 mTargetPosition, mGlideOffset;  // pixels; mGlideOffset: remaining distance to the target
  bool mFollowsPlayer = false;                    // right behind the player
  double mFollowsPlayerTime = 0;                  // s of real time, at which mFollowsPlayer was last confirmed
  int mCurrentDistanceInt = 0, mCurrentRacePosition = 0;
  bool showsRacePosition = false;                   // false: shows the rank on the challenge's leaderboard
  State mVisibility{true, true, true, true, true};  // last requested visibility of each element
  engine::Ref<engine::CanvasGroup> mRootGroup, mAvatarGroup;

  engine::Ref<engine::RectTransform> m_RootContainer, m_AvatarContainer;
  engine::Ref<engine::TextLabel> m_NameText, m_RacePositionText, m_DistanceValueText, m_DistanceUnitsText;
  engine::Ref<engine::Graphic> m_RearArrow;
  engine::Ref<engine::CanvasGroup> m_DistanceContainer;
  engine::Ref<engine::RawImage> m_AvatarImage;
  float m_FarDistance = 100, m_CloseDistance = 40;  // m
  // Units: how far a pinned panel stays from the sides, and how high it stands above the lower edge, between map and speed.
  float m_ScreenEdgePadding = 20, m_ScreenEdgeHeight = 0;
  bool isAvatarResource = false;  // has to be unloaded
};

}  // namespace UI
