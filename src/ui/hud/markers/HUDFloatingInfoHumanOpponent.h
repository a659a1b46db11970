#pragma once
#include "engine/core/Pointers.h"
#include "ui/hud/Redraw.h"
#include "ui/hud/markers/HUDFloatingInfo.h"

class DGhost;

namespace UI {

// The panel of an opponent with a name and an avatar: the recording of another player's race, or a computer opponent. For other
// players in a challenge it shows the rank on the leaderboard, otherwise the position in the race. For the car right behind the
// player, the panel is pinned to the lower edge of the screen and shows the distance.
class HUDFloatingInfoHumanOpponent : public HUDFloatingInfo {
 public:
  void AtCreation() override;
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  bool IsClosestRacePositionToPlayer() const {
    return IsClosestRacePositionInFrontOfPlayer() || IsClosestRacePositionBehindOfPlayer();
  }

 protected:
  void OnBinding(Car car) override;
  void OnUnbinding(Car car) override;
  void OnDestroyed() override;
  void OnInitialize() override;
  void OnUpdate() override;
  void OnCameraUpdated() override;

 private:
  static constexpr float DistanceUpdateInterval = .05f;  // s
  static constexpr float StateChangeMinInterval = .1f;   // s
  static constexpr float ElementFadeDuration = .2f;      // s

  // ---- visible elements
  struct State {
    bool root = false;
    bool name = false;
    bool avatar = false;
    bool distance = false;
    bool arrow = false;
    bool operator==(const State&) const = default;
  };
  // The states by the place of the car, with what is visible in addition to the position. "Closest" means the next car in the
  // ranking, not the nearest one on the road.
  static const State RearFar;            // behind the camera: nothing at all
  static const State RearClosest;        // behind the camera, but next in the ranking: avatar, distance and arrow
  static const State FrontCloseClosest;  // ahead, nearer than m_CloseDistance, and next in the ranking: avatar
  static const State FrontClose;         // ahead, nearer than m_CloseDistance
  static const State FrontMidClosest;    // ahead, nearer than m_FarDistance, and next in the ranking: avatar and name
  static const State FrontMid;           // ahead, nearer than m_FarDistance
  static const State PositionOnly;       // further ahead; looks like FrontMid and FrontClose, which can be changed separately

  const State& StateAhead() const;
  void SetState(const State& state, Redraw redraw = Redraw::IfChanged);
  void SetVisible(bool visible);
  void SetNameVisible(bool visible);
  void SetDistanceVisible(bool visible);
  void SetAvatarVisible(bool visible);
  void SetArrowVisible(bool visible);
  template <class T> void FadeElement(engine::Ref<T> element, bool visible, float appearanceDelay = 0);  // appearanceDelay: s

  // ---- numbers and avatar
  void UpdateDistanceValue(float distance, Redraw redraw = Redraw::IfChanged);  // m
  void UpdateDistanceUnits();
  bool HasLeaderboardRank() const;
  void UpdateRacePositionValueFromChallengeInfo(Redraw redraw = Redraw::IfChanged);  // shows the rank on the leaderboard
  // rank: position in the race, or rank on the leaderboard; negative: hidden
  void UpdateRacePosition(int rank, Redraw redraw = Redraw::IfChanged);
  // ghost: whose picture it is; isResource: the texture has to be unloaded
  void OnAvatarTextureLoaded(engine::Shared<DGhost> ghost, engine::Ref<engine::Texture> texture, bool isResource);
  void UnloadAvatar();

  // ---- place of the panel
  bool IsClosestRacePositionInFrontOfPlayer() const;  // the car is one place ahead of the player in the ranking
  bool IsClosestRacePositionBehindOfPlayer() const;   // the car is one place behind the player in the ranking
  void UpdateFollowsPlayer();
  float LowerEdge() const;  // pixels
  bool IsOutOfPicture() const;
  void PinToLowerEdge();
  void SmoothPosition();

  engine::Shared<DGhost> mGhostData;
  bool isAvatarResource = false;  // the avatar has to be unloaded
  bool mUseMetricUnits = false;
  double mLastDistanceUpdateTime = 0;    // s of game time
  double mLastStateChangeTime = 0;       // s of real time
  engine::Vector2 mTargetPosition;       // where the panel belongs without smoothing, in pixels
  engine::Vector2 mGlideOffset;          // offset from mTargetPosition, in pixels; shrinks to 0
  bool mFollowsPlayer = false;           // the car is right behind the player
  double mFollowsPlayerConfirmedAt = 0;  // real time in s at which mFollowsPlayer last agreed with the race
  int mCurrentDistanceInt = 0;
  int mCurrentRacePosition = 0;
  bool mShowsRacePosition = false;  // false: shows the rank on the challenge's leaderboard
  State mVisibility{.root = true, .name = true, .avatar = true, .distance = true, .arrow = true};  // as in the template
  engine::Ref<engine::CanvasGroup> mRootGroup;
  engine::Ref<engine::CanvasGroup> mAvatarGroup;

  engine::Ref<engine::RectTransform> m_RootContainer;
  engine::Ref<engine::RectTransform> m_AvatarContainer;
  engine::Ref<engine::TextLabel> m_NameText;
  engine::Ref<engine::TextLabel> m_RacePositionText;
  engine::Ref<engine::TextLabel> m_DistanceValueText;
  engine::Ref<engine::TextLabel> m_DistanceUnitsText;
  engine::Ref<engine::Graphic> m_RearArrow;
  engine::Ref<engine::CanvasGroup> m_DistanceContainer;
  engine::Ref<engine::RawImage> m_AvatarImage;
  float m_FarDistance = 100;       // m
  float m_CloseDistance = 40;      // m
  float m_ScreenEdgePadding = 20;  // units between a pinned panel and the sides of the screen
  float m_ScreenEdgeHeight = 0;    // units between a pinned panel and the lower edge; 0 puts it between the map and the speed
};

}  // namespace UI
