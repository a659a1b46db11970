/*
 * Shows the points of a takedown in a panel and then sends them to the score. Play lays out the
 * panel and starts TransitionIn, which counts the points up; the end of the count starts both
 * TransitionOut and, if there is a target, FlyToTarget. The flight ends in OnFlightEnd, which
 * calls the caller's callback. The sequences run on unscaled time, so slow motion doesn't stretch
 * them. They move and fade shared parts, so each Play first puts these back to the places stored
 * in AtCreation.
 */
#include "ui/hud/gauges/HUDTakedownInfo.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Log.h"
#include "engine/core/Register.h"
#include "game/data/sheets/gameplay/EndlessTakedown.h"
#include "game/data/sheets/gameplay/Takedowns.h"
#include "game/race/session/GameEngine.h"
#include "game/race/takedowns/TakedownEventManager.h"
#include "toolkit/framework/AnimationHelper.h"
#include "toolkit/framework/ResponsiveOrientationTrigger.h"
#include "toolkit/widgets/StringHelpers.h"

using namespace engine;

namespace UI {

REGISTER(HUDTakedownInfo);

void HUDTakedownInfo::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_RootContainer);
  FIELD(m_PointsLayout);
  FIELD(m_PointsText);
  FIELD(m_TypesText);
  FIELD(m_AutoPlay);
  FIELD(m_IsCombo);
}

static std::string PointsText(float points) { return "+" + StringHelpers::FormatValueCommas(points); }

void HUDTakedownInfo::AtCreation() {
  // The places are stored before the first animation moves anything; read later, they could be
  // those of a panel in motion.
  mRootContainerPosition = m_RootContainer->AnchoredPosition();
  StoreRestPosition();
  mTypeTextPosition = m_TypesText->rect.AnchoredPosition();
  mRootGroup = m_RootContainer->object->Get<CanvasGroup>();
  mPointsCountUpAnimator.SetFormatter(&PointsText);
  mPointsCountUpAnimator.SetSetter([this](const std::string& text) { m_PointsText->SetText(text); });
  mPointsCountUpAnimator.SetOnComplete([this] { OnCountUpComplete(); });
  mAwardPointsText = m_PointsText->object->Copy(object)->Get<TextLabel>();  // this copy flies to the score
  mAwardPointsText->object->SetActive(false);
  m_RootContainer->object->SetActive(false);
  GameEvents::EngineStateChanged.Add<&HUDTakedownInfo::OnEngineStateChanged>(this);  // only needed with m_AutoPlay
  ResponsiveOrientationTrigger::OnChanged.Add<&HUDTakedownInfo::OnOrientationChanged>(this);
}

void HUDTakedownInfo::StoreRestPosition() { mRootPosition = rect.AnchoredPosition(); }

int HUDTakedownInfo::PointsOf(const TakedownEvent& ev) const {
  // A combo is worth more the longer it gets: with 50 points per combo, a streak of 3 gives 150.
  // Otherwise the takedown's own points count.
  return m_IsCombo ? ev.StreakCount * Data_Gameplay::EndlessTakedown().Default()->pointsPerCombo : ev.BasePoints;
}

void HUDTakedownInfo::Play(const TakedownEvent& ev, Ref<RectTransform> pointsTarget, Callback<> onAnimComplete) {
  mPointsTotal = PointsOf(ev);
  if (m_IsCombo) LogInfo("totalPointsFromCombo" + std::to_string(mPointsTotal));
  // Without points nothing appears, and onAnimComplete isn't called.
  if (mPointsTotal <= 0) return;
  // The previous flight left the whole object at the score.
  rect.SetAnchoredPosition(mRootPosition);
  m_RootContainer->object->SetActive(true);
  mAwardPointsText->object->SetActive(false);
  m_PointsText->SetAlpha(1);
  // Lays the parts out for the total, and then fixes their places, so that they don't move while the points count up.
  m_PointsText->SetText(PointsText(float(mPointsTotal)));
  AnimationHelper::DisableLayoutWorkAround(m_PointsLayout);
  if (!m_IsCombo) UpdateTypesText(ev.TakedownStyles);
  mAwardPointTarget = pointsTarget;
  // Replaces the callback of an earlier Play that hasn't finished yet.
  mAwardAnimOnComplete = std::move(onAnimComplete);
  TransitionIn();
}

void HUDTakedownInfo::UpdateTypesText(const std::vector<TakedownStyleData>& dataList) {
  const Row<DTakedown> ordinary = Data_Gameplay::Takedowns().standard();
  std::string names;
  // Each style gets its own line, except the ordinary one: a takedown with the ordinary style and
  // two others shows two lines, and one with only the ordinary style hides the text.
  for (const TakedownStyleData& style : dataList)
    if (style.Type != ordinary) names += (names.empty() ? "" : "\n") + style.Type->Name();
  m_TypesText->object->SetActive(!names.empty());
  m_TypesText->SetText(names);
}

// ---- animation: in, count up, out, flight to the score

void HUDTakedownInfo::KillTweens() {
  Kill(mTweenSequenceIn);
  Kill(mTweenSequenceOut);
  Kill(mAwardSequence);
}

void HUDTakedownInfo::AtDestruction() { KillTweens(); }

void HUDTakedownInfo::TransitionIn() {
  // Has to come before the start values are set, or a fade-out still running from the last
  // takedown would go on changing them.
  KillTweens();
  // TransitionOut left this text shifted to the side and transparent.
  m_TypesText->rect.SetAnchoredPosition(mTypeTextPosition);
  m_TypesText->SetAlpha(1);
  constexpr Vector2 startOffset{0, -100};  // units; the panel rises to its place
  m_RootContainer->SetAnchoredPosition(mRootContainerPosition + startOffset);
  mRootGroup->SetAlpha(0);
  constexpr float riseDuration = .65f;  // s
  mTweenSequenceIn = Sequence::Create();
  mTweenSequenceIn->Insert(0, Tween::Fade(mRootGroup, 1, AnimInDuration));
  mTweenSequenceIn->Insert(0, Tween::AnchorMoveY(m_RootContainer, mRootContainerPosition.y, riseDuration));
  mTweenSequenceIn->SetUnscaled();
  // OnCountUpComplete needs this to tell how far the panel has faded in, since a few points are
  // counted faster than it appears.
  mCountUpStartTime = Clock::realTime;
  mPointsCountUpAnimator.FromTo(0, float(mPointsTotal), NumberCountAnimator::DefaultTimePerInteger, /*maxDuration=*/.7f);
}

void HUDTakedownInfo::OnCountUpComplete() {
  TransitionOut();
  Kill(mAwardSequence);
  // Without a target the panel just fades out, and the callback isn't called.
  if (!mAwardPointTarget) return;
  // The points fly once the panel has appeared completely, and was visible for a moment.
  const float elapsed = float(Clock::realTime - mCountUpStartTime);
  // If the panel takes .3 s to appear and the count ended after .1 s, .2 s are left; if the count
  // took .5 s, the difference is negative and becomes 0, so only the hold time remains.
  const float timeUntilVisible = std::max(AnimInDuration - elapsed, 0.f);
  FlyToTarget(timeUntilVisible + AnimHoldDuration);
}

void HUDTakedownInfo::TransitionOut() {
  constexpr float slideDistance = 100;  // units
  Kill(mTweenSequenceOut);
  const float slideEnd = mTypeTextPosition.x + slideDistance;
  mTweenSequenceOut = Sequence::Create();
  mTweenSequenceOut->Insert(0, Tween::AnchorMoveX(&m_TypesText->rect, slideEnd, AnimInDuration)->SetEase(Ease::InQuad));
  mTweenSequenceOut->Insert(0, Tween::Fade(m_TypesText, 0, AnimInDuration)->SetEase(Ease::Linear));
  // The names leave at once, but the rest of the panel stays for the hold time before it fades.
  mTweenSequenceOut->Insert(AnimHoldDuration, Tween::Fade(mRootGroup, 0, AnimOutDuration)->SetEase(Ease::Linear));
  mTweenSequenceOut->SetUnscaled();
}

// Needs a target that isn't null. With the target at x = 900, this object at 400 and the points at
// 450, the object moves to 850, and the points, 50 further right, arrive at 900.
void HUDTakedownInfo::FlyToTarget(float delay) {
  // The whole panel moves, so that its points land on the target.
  const Vector3 targetPosition = mAwardPointTarget->Position() + rect.Position() - m_PointsText->rect.Position();
  mAwardSequence = Sequence::Create();
  // Runs at the moment the movement starts, so the copy takes over exactly where the points were
  // standing.
  mAwardSequence->InsertCallback(delay, To<&HUDTakedownInfo::OnFlightStart>(this));
  mAwardSequence->Insert(delay, Tween::MoveX(&rect, targetPosition.x, AnimTravelDuration)->SetEase(Ease::InQuad));
  mAwardSequence->Insert(delay, Tween::MoveY(&rect, targetPosition.y, AnimTravelDuration)->SetEase(Ease::InQuad));
  mAwardSequence->SetUnscaled()->OnComplete(To<&HUDTakedownInfo::OnFlightEnd>(this));
}

void HUDTakedownInfo::OnFlightStart() {
  // The original fades with its panel, so the copy flies in its place. It is placed only once,
  // here, and then carried along by the moving object. Play makes the original visible again.
  m_PointsText->SetAlpha(0);
  mAwardPointsText->object->SetActive(true);
  mAwardPointsText->rect.SetPosition(m_PointsText->rect.Position());
  mAwardPointsText->rect.SetSize(m_PointsText->rect.Size());
  mAwardPointsText->SetText(m_PointsText->Text());
}

void HUDTakedownInfo::OnFlightEnd() {
  mAwardPointsText->object->SetActive(false);
  mAwardAnimOnComplete();
}

// ---- automatic playback after each takedown; disabled in the game

void HUDTakedownInfo::OnEngineStateChanged(const EngineStateEvent& event) {
  if (event.newState != ENGINESTATE::starting) return;
  auto& takedownEvent = GameEngine::Instance()->TakedownEventManager()->OnTakedown;
  takedownEvent.Remove<&HUDTakedownInfo::OnTakedown>(this);  // added by an earlier start of the same race
  takedownEvent.Add<&HUDTakedownInfo::OnTakedown>(this);
}

void HUDTakedownInfo::OnTakedown(const TakedownEvent& ev) {
  // The setting is checked at each takedown and not when subscribing, so a change takes effect
  // from the next takedown on.
  if (m_AutoPlay && object->IsActive()) Play(ev);
}

}  // namespace UI
