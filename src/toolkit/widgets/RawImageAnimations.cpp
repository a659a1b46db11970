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
  frame = frameIndex % (rowCount * columnCount);
  const Vector2 size = 1.f / Vector2(rowCount, columnCount);
  rawImage->SetPart({float(frame % rowCount) * size.x, 1 - float(frame / rowCount + 1) * size.y, size.x, size.y});
}
void RawImageSpriteSheetLooper::PlayAnimationOnceFromStart(float fps) {
  if (Ref<Timers> timers = Timers::Instance()) timers->StartRoutine(Play(fps));
}
Routine RawImageSpriteSheetLooper::Play(float fps) {
  SetToFirstFrame();
  for (int i = 0; i < rowCount * columnCount && !IsDestroyed(); ++i) {
    StepUvRect();
    co_await Seconds(1 / fps);
  }
  if (!IsDestroyed()) OnEndOfSpriteSheetReached();
}
