#include "game/vehicle/physics/SteeringInput.h"
#include "core/Timers.h"
#include "engine/window/Screen.h"
#include "game/boot/DeviceConfigurator.h"

using engine::Input, engine::Key, engine::Touch, engine::TouchPhase, engine::Vector2;

namespace KovraEngine {

static constexpr float minSwipeUp = .31f;        // inches
static constexpr float minSwipeDown = .6f;       // inches; longer, so that players don't brake by accident
static constexpr float maxSidewaysSwipe = .35f;  // inches to the side in a frame of 1/60 s

int SampleCount(float frameDuration) {
  constexpr int minSamples = 5, maxSamples = 20;
  return std::max(int(float(maxSamples) / std::max(frameDuration, 1.f)), minSamples);
}
bool IsOnScreen(const Touch& touch) { return touch.phase != TouchPhase::Ended && touch.phase != TouchPhase::Canceled; }
bool IsPressedHard(const Touch& touch) {
  constexpr float tolerance = .05f;
  const bool hasSensor = touch.maxPressure > 1;
  return hasSensor && touch.maxPressure - touch.pressure < tolerance;
}
bool IsInSteeringArea(Vector2 position) {
  constexpr float steeringArea = .75f;  // share of the screen's height
  return position.y < float(engine::Screen::Height()) * steeringArea;
}
static bool AllowsGestures(Vector2 position) { return !engine::Screen::IsPortrait() || IsInSteeringArea(position); }
static float ToInches(float pixels) { return pixels / DeviceConfigurator::Dpi(); }

// ---- one pointer

// In each frame: begins a gesture if the pointer touches, records its movement, and recognises the gesture when the pointer is
// lifted.
void PointerSteeringInput::Process() {
  if (IsStarting()) BeginGesture();
  const bool allowsGestures = AllowsGestures(Position()), isMoving = HasInput() && allowsGestures;
  if (isMoving) RecordMovement();
  else mInputDeltaAverage = mInputBuffer.Average();  // the end of the movement decides in SwipeLength whether this was a swipe
  const bool canRecognise = allowsGestures && AllowsGestures(mInputStartPos);
  mDidBoost = canRecognise && CheckBoost();
  mDidBrake = canRecognise && !mDidBoost && IsSwipeDown();
  if (!isMoving) EndMovement();
}

void PointerSteeringInput::BeginGesture() {
  mInputPreviousStartTime = mInputStartTime;
  previousStartPos = mInputStartPos;
  mInputStartTime = engine::Clock::realTime;
  mInputStartPos = Position();
  mInputDistanceMax = Vector2(0);
  EndMovement();  // the distance to the previous touch isn't a movement
}

void PointerSteeringInput::EndMovement() {
  mInputBuffer.Clear();
  mVerticalGesturePrepped = false;
  mResetStateFlag = true;
}

void PointerSteeringInput::RecordMovement() {
  const Vector2 position = Position();
  if (mResetStateFlag) mInputPrevPos = position;
  mResetStateFlag = false;
  mVerticalGesturePrepped = true;
  const Vector2 movement = position - mInputPrevPos;
  const float frames = engine::Clamp(Timers::UIDP(), 1, 5);  // at low frame rates, one frame counts as several
  mInputDistanceMax = glm::max(mInputDistanceMax, glm::abs(movement) / frames);
  mInputBuffer.SetLength(SampleCount(frames));
  mInputBuffer.Add(movement);
  mInputPrevPos = position;
}

void PointerSteeringInput::RestartMovement() {
  EndMovement();
  mInputStartPos = Position();
  mInputDistanceMax = Vector2(0);
}

void PointerSteeringInput::Reset() {
  RestartMovement();
  mDidBoost = mDidBrake = false;
  mInputStartTime = 0;
}

// Returns the length in inches of a vertical swipe that ends in this frame, negative if it leads down; otherwise 0.
float PointerSteeringInput::SwipeLength() const {
  if (!mVerticalGesturePrepped || HasInput()) return 0;
  const Vector2 movement = Position() - mInputStartPos;
  // A finger that steers can also end up above or below its start. So the fastest and the last movements have to be vertical, too.
  const bool leadsUpOrDown = std::abs(movement.x) <= std::abs(movement.y);
  const bool wasFastestUpOrDown = mInputDistanceMax.x <= mInputDistanceMax.y && ToInches(mInputDistanceMax.x) <= maxSidewaysSwipe;
  const bool endsUpOrDown = std::abs(mInputDeltaAverage.x) <= std::abs(mInputDeltaAverage.y);
  return leadsUpOrDown && wasFastestUpOrDown && endsUpOrDown ? ToInches(movement.y) : 0;
}
bool PointerSteeringInput::IsSwipeUp() const { return SwipeLength() > minSwipeUp; }
bool PointerSteeringInput::IsSwipeDown() const { return SwipeLength() < -minSwipeDown; }
bool PointerSteeringInput::IsDoubleTap() const {
  return IsStarting() && engine::Clock::realTime - mInputPreviousStartTime < doubleTapTime &&
      engine::Distance(mInputStartPos, previousStartPos) < doubleTapDistance;
}

bool PointerSteeringInput::CheckBoost() const {
  switch (BoostControlType()) {
    case eBoostControlType::DoubleTap: return IsDoubleTap();
    case eBoostControlType::MultiTouchTap:
    case eBoostControlType::ForceTouch: return false;  // impossible with a mouse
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

bool TouchSteeringInput::CheckBoost() const {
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
  const bool wasTouched = mPointerId != NoTouchId;
  if (Input::Touches().empty()) {
    mActiveTouches.clear();
    mPointerId = NoTouchId;
  }
  mTouchStarting = false;
  for (const Touch& touch : Input::Touches()) {
    // Usually, a new touch takes over. If no finger steers, one that touched before the car existed does, too.
    const bool canBegin = touch.phase == TouchPhase::Began || mPointerId == NoTouchId;
    if (IsOnScreen(touch)) {
      if (canBegin) Follow(touch);
    } else if (touch.id == mPointerId) {
      SetLastPosition(touch.position);  // at low frame rates, a whole swipe can lie within this frame
      FollowPreviousTouch();
    }
  }
  mTouchEnding = wasTouched && mPointerId == NoTouchId;
  PointerSteeringInput::Process();
}

void MultiTouchSteeringInput::Follow(const Touch& touch) {
  mTouchStarting = true;
  if (touch.id == mPointerId) return;
  mPointerId = touch.id;
  mActiveTouches.push_back(mPointerId);
}

// Continues with the most recent finger that is still down.
void MultiTouchSteeringInput::FollowPreviousTouch() {
  mPointerId = NoTouchId;
  while (!mActiveTouches.empty()) {
    const Touch* last = Input::FindTouch(mActiveTouches.back());
    if (last && IsOnScreen(*last)) {
      mPointerId = last->id;
      return RestartMovement();  // the distance between the two fingers isn't a movement
    }
    mActiveTouches.pop_back();
  }
}

bool MultiTouchSteeringInput::CheckBoost() const {
  switch (BoostControlType()) {
    case eBoostControlType::SwipeUp: return IsSwipeUp();
    case eBoostControlType::MultiTouchTap: return IsSwipeUp();  // instead of a tap by a second finger, which steers here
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
  for (const auto& input : mInputs) {
    input->Process();
    // The pointer is the first input. Its position is kept even when the finger has just been lifted.
    const bool isPointer = input == mInputs.front();
    if (isPointer || input->HasInput()) mPrevInputPosition = input->Position();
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
