#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include "engine/render/Texture.h"

namespace engine {

// A texture whose pixels are only in memory until the graphics card has them. Most such textures are painted in another thread, and
// are transparent until their picture is finished. If one was unloaded while invisible, it is painted again when it is next needed.
class DeferredTexture : public Texture {
 public:
  // make: paints the picture; it must not use scene objects. Empty: SetMaker follows later, or the pixels are set directly.
  // initial: a finished picture to begin with
  DeferredTexture(int width, int height, std::function<Owned<Texture>()> make, std::shared_ptr<Texture> initial = nullptr);
  // Sets the function that paints the picture. Must not be called while a picture is being painted.
  void SetMaker(std::function<Owned<Texture>()> make);

  // Starts painting the picture, unless it is being painted, or has failed. With a display, painting starts automatically. Frames
  // of fixed length wait for the picture, so that they are reproducible.
  void StartMaking();
  void PaintNow();  // paints it in this thread, now and each time after it was unloaded, so that no frame lacks it

  bool IsUnfinished() const { return state != State::Idle; }  // the picture is being painted, or painting has failed
  std::optional<int64_t> LastShownFrame() const;              // last frame that showed it; empty: it takes no memory
  bool Unload() override;

 private:
  enum class State { Idle, Making, Failed };
  void Finish(std::shared_ptr<Texture> made);  // made: null if painting has failed
  void TakePicture(Texture& made);
  UploadState PrepareUpload() override;
  void AtUploaded() override;

  std::function<Owned<Texture>()> make;
  State state = State::Idle;
  bool canWait = true;  // false after PaintNow: the picture is uploaded to the graphics card at once
};

// Returns a texture that `make` paints later.
Owned<Texture> MakeLater(int width, int height, std::function<Owned<Texture>()> make);
// Turns a finished picture into a texture that only the graphics card keeps.
Owned<Texture> KeepOnGpuOnly(Owned<Texture> picture);

}  // namespace engine
