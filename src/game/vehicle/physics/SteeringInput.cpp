#include "game/vehicle/physics/SteeringInput.h"
#include "core/Timers.h"
#include "engine/window/Screen.h"
#include "game/boot/DeviceConfigurator.h"

using engine::Input, engine::Key, engine::Touch, engine::TouchPhase, engine::Vector2;

namespace KovraEngine {

static constexpr float maxHorizontal = .35f;  // inches
static constexpr float minSwipeUp = .31f;     // inches
static constexpr float minSwipeDown = .6f;    // inches

int SampleCount(float frames) {
  constexpr int minSamples = 5, maxSamples = 20;
  return engine::Clamp(int(float(maxSamples) / engine::Clamp(frames, 1, 5)), minSamples, maxSamples);
}
bool IsOnScreen(const Touch& touch) { return touch.phase != TouchPhase::Ended && touch.phase != TouchPhase::Canceled; }
bool IsPressedHard(const Touch& touch) { return touch.maxPressure > 1 && touch.maxPressure - touch.pressure < .05f; }
static float ToInches(float pixels) { return pixels / DeviceConfigurator::Dpi(); }
// In portrait, the top of the screen belongs to the HUD. In landscape, all of it steers: the limit lies above the screen.
static bool IsInTopBand(Vector2 position) {
  constexpr float portraitLimit = .75f, landscapeLimit = 1.2f;  // of the screen's height
  return position.y >= float(engine::Screen::Height()) * (engine::Screen::IsPortrait() ? portraitLimit : landscapeLimit);
}

// ---- one pointer

void PointerSteeringInput::Process() {
  mDidBoost = mDidBrake = false;
  const bool isStarting = IsStarting(), isInTopBand = IsInTopBand(Position());
  if (isStarting) BeginGesture();
  const bool isEnding = isInTopBand || !HasInput();
  if (isEnding) {
    mResetStateFlag = true;
    mInputDeltaAverage = mInputBuffer.Average();
  } else RecordMovement();
  if (!isInTopBand && !IsInTopBand(mInputStartPos)) {
    mDidBoost = CheckBoost();
    mDidBrake = !mDidBoost && IsSwipeDown();
  }
  if (isEnding) {
    mVerticalGesturePrepped = false;
    mInputBuffer.Clear();
  }
  if (isStarting) mInputPreviousStartTime = mInputStartTime;  // CheckBoost has compared both
}

void PointerSteeringInput::BeginGesture() {
  previousStartPos = mInputStartPos;
  mVerticalGesturePrepped = false;
  mInputBuffer.Clear();
  mInputStartTime = engine::Clock::realTime;
  mInputStartPos = Position();
  mInputDistanceMax = Vector2(0);
  mResetStateFlag = true;  // the distance to the previous touch isn't a movement
}

void PointerSteeringInput::RecordMovement() {
  const Vector2 position = Position();
  if (mResetStateFlag) mInputPrevPos = position;
  mResetStateFlag = false;
  mVerticalGesturePrepped = true;
  const Vector2 movement = position - mInputPrevPos;
  const float frames = engine::Clamp(Timers::UIDP(), 1, 5);  // at low frame rates, one frame contains the movement of several
  mInputDistanceMax = glm::max(mInputDistanceMax, glm::abs(movement) / frames);
  mInputBuffer.SetLength(SampleCount(frames));
  mInputBuffer.Add(movement);
  mInputPrevPos = position;
}

void PointerSteeringInput::Reset() {
  mInputBuffer.Clear();
  mResetStateFlag = mVerticalGesturePrepped = mDidBoost = mDidBrake = false;
  mInputStartTime = 0;
  mInputStartPos = mInputPrevPos = Vector2(0);
}

bool PointerSteeringInput::IsVerticalSwipe() {
  if (!mVerticalGesturePrepped || HasInput()) return false;
  mDeltaVertical = Position() - mInputStartPos;
  return std::abs(mDeltaVertical.x) <= std::abs(mDeltaVertical.y) && mInputDistanceMax.y >= mInputDistanceMax.x &&
      ToInches(mInputDistanceMax.x) <= maxHorizontal && std::abs(mInputDeltaAverage.y) >= std::abs(mInputDeltaAverage.x);
}
bool PointerSteeringInput::IsSwipeUp() { return IsVerticalSwipe() && ToInches(mDeltaVertical.y) > minSwipeUp; }
bool PointerSteeringInput::IsSwipeDown() { return IsVerticalSwipe() && ToInches(mDeltaVertical.y) < -minSwipeDown; }
bool PointerSteeringInput::IsDoubleTap() const {
  return IsStarting() && engine::Clock::realTime - mInputPreviousStartTime < doubleTapTime &&
      engine::Distance(mInputStartPos, previousStartPos) < doubleTapDistance;
}

bool PointerSteeringInput::CheckBoost() {
  switch (BoostControlType()) {
    case eBoostControlType::DoubleTap: return IsDoubleTap();
    case eBoostControlType::MultiTouchTap:
    case eBoostControlType::ForceTouch: return false;
    default: return IsSwipeUp();
  }
}

// ---- touch screens

static const Touch* FirstTouch() { return Input::Touches().empty() ? nullptr : &Input::Touches().front(); }
static bool HasNewTouch() {
  return std::ranges::any_of(Input::Touches(), [](const Touch& touch) { return touch.phase == TouchPhase::Began; });
}

bool TouchSteeringInput::HasInput() const { return FirstTouch() && IsOnScreen(*FirstTouch()); }
bool TouchSteeringInput::IsStarting() const { return FirstTouch() && FirstTouch()->phase == TouchPhase::Began; }
bool TouchSteeringInput::IsEnding() const { return FirstTouch() && FirstTouch()->phase == TouchPhase::Ended; }
Vector2 TouchSteeringInput::Position() const { return FirstTouch() ? FirstTouch()->position : LastPosition(); }

bool TouchSteeringInput::CheckBoost() {
  switch (BoostControlType()) {
    case eBoostControlType::SwipeUp: return IsSwipeUp();
    case eBoostControlType::DoubleTap: return IsDoubleTap();
    case eBoostControlType::MultiTouchTap: return HasInput() && Input::Touches().size() > 1 && HasNewTouch();
    case eBoostControlType::ForceTouch: return FirstTouch() && IsPressedHard(*FirstTouch());
    default: return false;  // boosts with on-screen buttons
  }
}

Vector2 MultiTouchSteeringInput::Position() const {
  const Touch* followed = Input::FindTouch(mPointerId);
  return followed ? followed->position : LastPosition();
}

void MultiTouchSteeringInput::Process() {
  if (Input::Touches().empty()) {
    mTouchEnding = mTouchDown || mTouchStarting;
    mTouchDown = mTouchStarting = false;
    mActiveTouches.clear();
    mPointerId = NoTouchId;
  } else {
    mTouchDown = mTouchStarting = false;
    for (const Touch& touch : Input::Touches()) {
      if (!IsOnScreen(touch)) {
        if (touch.id == mPointerId) {
          SetLastPosition(touch.position);  // at low frame rates, a whole swipe can lie within this frame
          EndTouch();
        }
        continue;
      }
      mTouchDown = true;
      if (touch.phase != TouchPhase::Began && mPointerId != NoTouchId) continue;  // the touch may have begun before the car existed
      mTouchStarting = true;
      if (touch.id != mPointerId) {
        mPointerId = touch.id;
        mActiveTouches.push_back(mPointerId);
      }
    }
  }
  PointerSteeringInput::Process();
}

// Continues with the previous finger that is still down.
void MultiTouchSteeringInput::EndTouch() {
  mPointerId = NoTouchId;
  while (!mActiveTouches.empty()) {
    const Touch* last = Input::FindTouch(mActiveTouches.back());
    if (last && IsOnScreen(*last)) {
      mPointerId = last->id;
      return;
    }
    mActiveTouches.pop_back();
  }
}

bool MultiTouchSteeringInput::CheckBoost() {
  switch (BoostControlType()) {
    case eBoostControlType::SwipeUp:
    case eBoostControlType::MultiTouchTap: return IsSwipeUp();  // a second finger steers, so it can't boost
    case eBoostControlType::DoubleTap: return IsDoubleTap();
    case eBoostControlType::ForceTouch: return std::ranges::any_of(Input::Touches(), IsPressedHard);
    default: return false;
  }
}

// ---- keyboard

static constexpr Key steeringKeys[] = {Key::Left, Key::Right};
template <auto Query> static bool AnySteeringKey() { return std::ranges::any_of(steeringKeys, Query); }
bool KeyboardSteeringInput::HasInput() const { return AnySteeringKey<&Input::IsHeld>(); }
bool KeyboardSteeringInput::IsStarting() const { return AnySteeringKey<&Input::IsPressed>(); }
bool KeyboardSteeringInput::IsEnding() const { return AnySteeringKey<&Input::IsReleased>(); }

void KeyboardSteeringInput::Process() {
  for (Key key : steeringKeys)
    if (Input::IsPressed(key) || (mActivePresses.empty() && Input::IsHeld(key))) {
      std::erase(mActivePresses, key);
      mActivePresses.push_back(key);
    }
  std::erase_if(mActivePresses, [](Key key) { return !Input::IsHeld(key); });
  if (mActivePresses.empty()) return;
  mInputPosition = {
      mActivePresses.back() == Key::Left ? 0.f : float(engine::Screen::Width()), float(engine::Screen::Height()) * .5f};
}
void KeyboardSteeringInput::Reset() {
  mActivePresses.clear();
  mInputPosition = Vector2(0);
}

// ---- combined inputs

void CompoundSteeringInput::SetBoostControlType(eBoostControlType to) {
  ISteeringInput::SetBoostControlType(to);
  for (auto& input : mInputs) input->SetBoostControlType(to);
}
Vector2 CompoundSteeringInput::Position() const {
  for (auto& input : mInputs)
    if (input->HasInput()) return input->Position();
  return mPrevInputPosition;
}
void CompoundSteeringInput::Process() {
  for (size_t i = 0; i < mInputs.size(); ++i) {
    mInputs[i]->Process();
    if (i == 0 || mInputs[i]->HasInput()) mPrevInputPosition = mInputs[i]->Position();
  }
}
void CompoundSteeringInput::Reset() {
  for (auto& input : mInputs) input->Reset();
  mPrevInputPosition = Vector2(0);
}

static std::vector<std::unique_ptr<ISteeringInput>> WithKeys(std::unique_ptr<ISteeringInput> pointer) {
  std::vector<std::unique_ptr<ISteeringInput>> inputs;
  inputs.push_back(std::move(pointer));
  inputs.push_back(std::make_unique<KeyboardSteeringInput>());
  return inputs;
}
KeyboardMouseSteeringInput::KeyboardMouseSteeringInput(std::unique_ptr<ISteeringInput> pointer)
    : CompoundSteeringInput(WithKeys(std::move(pointer))) {}

}  // namespace KovraEngine
