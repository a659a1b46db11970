#pragma once
#include "engine/core/Event.h"
#include "engine/core/Routine.h"
#include "engine/interface/Graphics.h"

// Components that animate the texture of a raw image. No template uses them yet.

// Scrolls the texture of the raw image on the same object.
class RawImageAnimateUV : public engine::Component {
 public:
  void AtCreation() override;
  void EachFrame() override;
  void Declare(engine::Declaration& d) override;

 private:
  engine::Ref<engine::RawImage> mImage;
  engine::Vector2 m_Speed{0};  // textures/s
};

// Plays the frames of a sprite sheet in a raw image, row by row from the top left. Despite its name, plays them once for each call.
class RawImageSpriteSheetLooper : public engine::Component {
 public:
  engine::Event<> OnEndOfSpriteSheetReached;  // sent at the end of PlayAnimationOnceFromStart
  void SetSpriteSheet(engine::Ref<engine::Texture> to) { rawImage->SetTexture(to); }
  engine::Ref<engine::Texture> SpriteSheet() const { return rawImage->GetTexture(); }
  void SetFrame(int frameIndex);                          // 0 is at the top left; wraps around after the last frame
  void SetUvRectTopLeftCorner() { SetFrame(0); }          // shows the frame at the top left
  void SetToFirstFrame() { SetFrame(startFrameOffset); }  // shows the frame with which the animation begins
  void StepUvRect() { SetFrame(frame + 1); }              // shows the next frame
  // Plays all frames once and returns to the first, even while the object is inactive.
  void PlayAnimationOnceFromStart(float fps);
  void Declare(engine::Declaration& d) override;

 private:
  engine::Routine Play(float fps);
  int FrameCount() const { return rowCount * columnCount; }
  engine::Ref<engine::RawImage> rawImage;
  int rowCount = 5;          // despite its name, the number of frames in each row
  int columnCount = 5;       // despite its name, the number of frames in each column
  int startFrameOffset = 0;  // the frame with which the animation begins and ends
  int frame = 0;
};
