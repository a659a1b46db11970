#include "toolkit/widgets/RawImageAnimations.h"
#include "core/Timers.h"
#include "engine/core/Declaration.h"
#include "engine/core/Frame.h"
#include "engine/core/Register.h"

using namespace engine;

REGISTER(RawImageAnimateUV);
REGISTER(RawImageSpriteSheetLooper);

void RawImageAnimateUV::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(m_Speed);
}
void RawImageAnimateUV::AtCreation() {
  mImage = object->Get<RawImage>();
  if (!mImage) SetEnabled(false);
}
void RawImageAnimateUV::EachFrame() { mImage->SetPart(mImage->Part() + Vector4(m_Speed * Clock::realDelta, 0, 0)); }

void RawImageSpriteSheetLooper::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(rawImage);
  FIELD(rowCount);
  FIELD(columnCount);
  FIELD(startFrameOffset);
}
void RawImageSpriteSheetLooper::SetFrame(int frameIndex) {
  frame = frameIndex % FrameCount();
  const int column = frame % rowCount, row = frame / rowCount;  // rowCount frames lie side by side
  const Vector2 size = 1.f / Vector2(rowCount, columnCount);
  rawImage->SetPart({float(column) * size.x, 1 - float(row + 1) * size.y, size.x, size.y});
}
void RawImageSpriteSheetLooper::PlayAnimationOnceFromStart(float fps) {
  if (Ref<Timers> timers = Timers::Instance())
    timers->StartRoutine(Play(fps));  // run by the global timers, since this object's own routines end when it is deactivated
}
Routine RawImageSpriteSheetLooper::Play(float fps) {
  SetToFirstFrame();
  for (int i = 0; i < FrameCount() && !IsDestroyed(); ++i) {
    StepUvRect();  // begins with the second frame and ends with the first one
    co_await Seconds(1 / fps);
  }
  if (!IsDestroyed()) OnEndOfSpriteSheetReached();
}
