#include "ui/hud/markers/HUDFloatingInfoHumanOpponent.h"
#include "core/DzMath.h"
#include "engine/animation/Tween.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"
#include "engine/window/Screen.h"
#include "game/data/sheets/ui/Copy/Game.h"
#include "game/meta/events/ChallengeInfo.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserSettingsData.h"
#include "game/race/replays/DGhost.h"
#include "game/race/session/GameEngine.h"
#include "game/vehicle/physics/DriftCar.h"
#include "toolkit/assets/Assets.h"

using namespace engine;

namespace UI {

REGISTER(HUDFloatingInfoHumanOpponent);

using Info = HUDFloatingInfoHumanOpponent;

// RearFar hides the whole panel, but already sets the elements of RearClosest, so that they are all there when the panel appears.
constexpr Info::State Info::RearFar{.avatar = true, .distance = true, .arrow = true};
constexpr Info::State Info::RearClosest{.root = true, .avatar = true, .distance = true, .arrow = true};

constexpr Info::State Info::FrontCloseClosest{.root = true, .avatar = true};
constexpr Info::State Info::FrontClose{.root = true};
constexpr Info::State Info::FrontMidClosest{.root = true, .name = true, .avatar = true};
constexpr Info::State Info::FrontMid{.root = true};
constexpr Info::State Info::PositionOnly{.root = true};

void Info::Declare(Declaration& d) {
  HUDFloatingInfo::Declare(d);
  FIELD(m_RootContainer);
  FIELD(m_NameText);
  FIELD(m_RacePositionText);
  FIELD(m_RearArrow);
  FIELD(m_DistanceContainer);
  FIELD(m_DistanceValueText);
  FIELD(m_DistanceUnitsText);
  FIELD(m_AvatarContainer);
  FIELD(m_AvatarImage);
  FIELD(m_FarDistance);
  FIELD(m_CloseDistance);
  FIELD(m_ScreenEdgePadding);
  FIELD(m_ScreenEdgeHeight);
}

void Info::AtCreation() {
  HUDFloatingInfo::AtCreation();
  mRootGroup = m_RootContainer->object->Get<CanvasGroup>();
  mAvatarGroup = m_AvatarContainer->object->Get<CanvasGroup>();
}

// ---- binding

void Info::OnBinding(Car car) {
  HUDFloatingInfo::OnBinding(car);
  mGhostData = car->ghost;
  m_NameText->SetText(mGhostData ? mGhostData->userName : "");
  m_AvatarImage->SetColor({1, 1, 1, 0});
  if (!mGhostData) return;
  mGhostData->LoadAvatar(To(this,
      [this, ghost = mGhostData](Ref<Texture> texture, bool isResource) { OnAvatarTextureLoaded(ghost, texture, isResource); }));
}

void Info::OnUnbinding(Car car) {
  HUDFloatingInfo::OnUnbinding(car);
  mGhostData = nullptr;
  UnloadAvatar();
  Tween::KillAll(m_AvatarImage);
  m_AvatarImage->SetColor({1, 1, 1, 0});
}

void Info::OnDestroyed() {
  if (m_AvatarImage) UnloadAvatar();
}

void Info::UnloadAvatar() {
  if (isAvatarResource) Assets::UnloadResourcesTexture(m_AvatarImage);
  else m_AvatarImage->SetTexture(nullptr);
  isAvatarResource = false;
}

void Info::OnAvatarTextureLoaded(Shared<DGhost> ghost, Ref<Texture> texture, bool isResource) {
  const bool isObsolete = IsDestroyed() || ghost != mGhostData;  // the panel may belong to another car by now
  if (isObsolete) {
    if (isResource) Assets::UnloadResourcesTexture(texture);
    return;
  }
  m_AvatarImage->SetTexture(texture);
  isAvatarResource = isResource;
  m_AvatarImage->SetAlpha(1);
  const bool isVisible = m_AvatarImage->object->IsActive();
  if (isVisible) Tween::Fade(m_AvatarImage, 0, .3f)->From()->SetEase(Ease::Linear)->SetUnscaled();  // From: fades in from 0
}

void Info::OnInitialize() {
  mUseMetricUnits = UserSettingsData::MetricUnits();
  UpdateDistanceUnits();
  UpdateDistanceValue(0, Redraw::Always);
  mShowsRacePosition = mGhostData && !HasLeaderboardRank();
  if (!mGhostData) UpdateRacePosition(/*rank=*/-1, Redraw::Always);  // hidden
  else if (mShowsRacePosition) UpdateRacePosition(Data()->CurrentRacePosition + 1, Redraw::Always);
  else UpdateRacePositionValueFromChallengeInfo(Redraw::Always);
  mLastStateChangeTime = 0;
  mTargetPosition = Vector2(-1);  // off the screen: the first position isn't smoothed
  SetState(PositionOnly, Redraw::Always);
}

// ---- numbers

void Info::OnUpdate() {
  if (mShowsRacePosition) UpdateRacePosition(Data()->CurrentRacePosition + 1);
  const GameEngine::Car player = GameEngine::PlayerCar();
  if (player) UpdateDistanceValue(std::abs(player->TrackProgressVal() - Data()->TrackProgressVal()));  // distance along the road
  else UpdateDistanceValue(Data()->DistanceToPlayer());  // the last measured distance, in a straight line
}

void Info::UpdateDistanceUnits() {
  m_DistanceUnitsText->SetText(
      (mUseMetricUnits ? UICopy::Game_Screen_Unit_Distance_M() : UICopy::Game_Screen_Unit_Distance_Y())->copy());
}

void Info::UpdateDistanceValue(float distance, Redraw redraw) {
  if (redraw == Redraw::IfChanged) {
    if (!m_DistanceContainer->object->IsActive()) return;
    if (Clock::time - mLastDistanceUpdateTime < DistanceUpdateInterval) return;
  }
  mLastDistanceUpdateTime = Clock::time;
  const int displayedDistance = int(mUseMetricUnits ? distance : distance * DzMath::MeterToYard);
  if (mCurrentDistanceInt == displayedDistance && redraw == Redraw::IfChanged) return;
  mCurrentDistanceInt = displayedDistance;
  m_DistanceValueText->SetText(std::to_string(displayedDistance));
}

static Shared<ChallengeInfo> CurrentChallenge() {
  const UserProgressData& progress = Storage::User().ProgressData();
  return progress.GetChallengeInfo(progress.currentGameMode);
}

bool Info::HasLeaderboardRank() const {
  const bool isPlayer = mGhostData && mGhostData->userID >= 1;  // computer opponents aren't on leaderboards
  return isPlayer && CurrentChallenge();
}

void Info::UpdateRacePositionValueFromChallengeInfo(Redraw redraw) {
  const Shared<ChallengeInfo> challenge = CurrentChallenge();
  const ChallengeInfo::Player entry = challenge ? challenge->GetTopPlayerLeaderboardData(mGhostData->userID) : nullptr;
  UpdateRacePosition(entry ? entry->Rank() : -1, redraw);
}

void Info::UpdateRacePosition(int rank, Redraw redraw) {
  if (mCurrentRacePosition == rank && redraw == Redraw::IfChanged) return;
  mCurrentRacePosition = rank;
  m_RacePositionText->SetText(std::to_string(rank));
  m_RacePositionText->object->SetActive(rank >= 0);
}

// ---- position and visible elements

bool Info::IsClosestRacePositionInFrontOfPlayer() const {
  const GameEngine::Car player = GameEngine::PlayerCar();
  return player && Data() && player->CurrentRacePosition == Data()->CurrentRacePosition + 1;
}

bool Info::IsClosestRacePositionBehindOfPlayer() const {
  const GameEngine::Car player = GameEngine::PlayerCar();
  return player && Data() && Data()->CurrentRacePosition == player->CurrentRacePosition + 1;
}

// Updates whether the car is ranked directly behind the player. While the car is off-screen, a new value has to last for a moment:
// otherwise the panels of cars that compete for that position would alternate at the lower edge from frame to frame.
void Info::UpdateFollowsPlayer() {
  const bool isBehindPlayer = IsClosestRacePositionBehindOfPlayer();
  if (isBehindPlayer != mFollowsPlayer && IsOutOfPicture()) {
    const bool hasLasted = Clock::realTime - mFollowsPlayerConfirmedAt > StateChangeMinInterval;
    if (!hasLasted) return;
  }
  mFollowsPlayer = isBehindPlayer;
  mFollowsPlayerConfirmedAt = Clock::realTime;
}

const Info::State& Info::StateAhead() const {
  const float distance = Data()->DistanceToPlayer();
  const bool isNextAhead = IsClosestRacePositionInFrontOfPlayer();
  if (distance > m_FarDistance) return PositionOnly;
  if (distance < m_CloseDistance) return isNextAhead ? FrontCloseClosest : FrontClose;
  return isNextAhead ? FrontMidClosest : FrontMid;
}

void Info::OnCameraUpdated() {
  FollowCar();
  UpdateFollowsPlayer();
  if (mFollowsPlayer && IsOutOfPicture()) {
    PinToLowerEdge();
    SetState(RearClosest);
  } else SetState(IsCarAheadOfCamera() ? StateAhead() : RearFar);
  SmoothPosition();
}

// Smooths jumps of the panel. When a car overtakes, its panel changes from the lower edge to above its roof, at the side of the
// screen; the eye can only follow if the panel glides there.
void Info::SmoothPosition() {
  constexpr float minJump = .05f;   // share of the screen's width, in one frame
  constexpr float easeTime = .07f;  // time in s that the panel takes for two thirds of the way to its new position
  const float width = float(Screen::Width());
  const Vector2 previousPosition = mTargetPosition;
  const Vector2 position(rect.Position());
  mTargetPosition = position;
  const auto isOnScreen = [&](Vector2 point) { return point.x >= 0 && point.x <= width && point.y >= 0; };
  if (!isOnScreen(position) || !isOnScreen(previousPosition)) mGlideOffset = Vector2(0);
  else if (engine::Distance(position, previousPosition) > minJump * width) mGlideOffset += previousPosition - position;
  mGlideOffset *= std::exp(-float(Clock::realDelta) / easeTime);
  MoveTo(Vector3(position + mGlideOffset, 0));
}

float Info::LowerEdge() const { return m_ScreenEdgeHeight * PixelsPerUnit(); }

// Returns true if the car's roof can't be seen. Most followers are not behind the camera, but just beside or below it.
bool Info::IsOutOfPicture() const {
  const Vector3 roof = GetCarRoofScreenPosition();
  return roof.z <= 0 || roof.y < LowerEdge() || roof.x < 0 || roof.x > float(Screen::Width());
}

void Info::PinToLowerEdge() {
  const float halfPanelWidth = m_RootContainer->Width() * .5f * m_RootContainer->LocalScale().x;  // units
  const float margin = (m_ScreenEdgePadding + halfPanelWidth) * PixelsPerUnit();
  const float width = float(Screen::Width());
  const Vector3 roof = GetCarRoofScreenPosition();
  const float x = Clamp(roof.x, margin, width - margin);
  MoveTo({roof.z > 0 ? x : width - x, LowerEdge(), 0});  // points behind the camera are projected mirrored
  rect.SetLocalScale(1);
  ShowOpaque();
}

void Info::SetState(const State& state, Redraw redraw) {
  if (redraw == Redraw::IfChanged) {
    if (mVisibility == state) return;
    if (Clock::realTime - mLastStateChangeTime < StateChangeMinInterval) return;
  }
  mLastStateChangeTime = Clock::realTime;
  SetVisible(state.root);
  SetNameVisible(state.name);
  SetAvatarVisible(state.avatar);
  SetDistanceVisible(state.distance);
  SetArrowVisible(state.arrow);
}

// Activates the element and fades it in, or fades it out and then deactivates it.
template <class T> void Info::FadeElement(Ref<T> element, bool visible, float appearanceDelay) {
  Tween::KillAll(element);
  if (visible) {
    element->object->SetActive(true);
    element->SetAlpha(0);
    Tween::Fade(element, 1, ElementFadeDuration)->SetEase(Ease::Linear)->SetUnscaled()->SetDelay(appearanceDelay);
  } else {
    const Callback<> hide(this, [element] { element->object->SetActive(false); });
    Tween::Fade(element, 0, ElementFadeDuration)->SetEase(Ease::Linear)->SetUnscaled()->OnComplete(hide);
  }
}

void Info::SetVisible(bool visible) {
  if (mVisibility.root == visible) return;
  mVisibility.root = visible;
  if (visible) return FadeElement(mRootGroup, true);
  // Hides the panel without a fade, since its car is behind the camera, and the panel off the screen.
  Tween::KillAll(mRootGroup);
  m_RootContainer->object->SetActive(false);
}

void Info::SetNameVisible(bool visible) {
  if (mVisibility.name != visible) FadeElement(m_NameText, visible);
  mVisibility.name = visible;
}

void Info::SetDistanceVisible(bool visible) {
  if (mVisibility.distance != visible) FadeElement(m_DistanceContainer, visible);
  mVisibility.distance = visible;
}

void Info::SetArrowVisible(bool visible) {
  if (mVisibility.arrow != visible) FadeElement(m_RearArrow, visible);
  mVisibility.arrow = visible;
}

// Also moves position and name, to make room for the avatar between them.
void Info::SetAvatarVisible(bool visible) {
  if (mVisibility.avatar == visible) return;
  mVisibility.avatar = visible;
  Ref<RectTransform> positionRect = &m_RacePositionText->rect;
  Ref<RectTransform> nameRect = &m_NameText->rect;
  Tween::KillAll(positionRect);
  Tween::KillAll(nameRect);
  FadeElement(mAvatarGroup, visible, /*appearanceDelay=*/.1f);
  constexpr float gap = 30;  // units between the avatar and each text
  const Vector2 offset(m_AvatarContainer->Width() * .5f + gap, 0);
  const Vector2 avatarCenter = m_AvatarContainer->AnchoredPosition();
  positionRect->SetPivot({visible ? 1 : .5f, .5f});
  Tween::AnchorMove(positionRect, visible ? avatarCenter - offset : Vector2(0), ElementFadeDuration)->SetUnscaled();
  Tween::AnchorMove(nameRect, visible ? avatarCenter + offset : Vector2(0), ElementFadeDuration)->SetUnscaled();
}

}  // namespace UI
