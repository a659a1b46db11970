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
  // Paints the picture; null if it can't. Must not use scene objects, since it usually runs in another thread.
  using Painter = std::function<Owned<Texture>()>;

  // painter: empty if SetPainter follows later, or if the pixels are set directly. initial: a finished picture to begin with
  DeferredTexture(int width, int height, Painter painter, std::shared_ptr<Texture> initial = nullptr);
  void SetPainter(Painter to);  // has another picture painted; must not be called while one is being painted
  void PaintNow();              // paints it in this thread, now and each time after it was unloaded, so that no frame lacks it

  bool IsUnfinished() const { return state != State::Idle; }  // the picture is being painted, or painting has failed
  std::optional<int64_t> LastShownFrame() const;              // last frame that showed it; empty: it takes no memory
  bool Unload() override;

 private:
  enum class State { Idle, Painting, Failed };
  void StartPainting();
  void Finish(std::shared_ptr<Texture> painted);  // painted: null if painting has failed
  void TakePicture(Texture& painted);
  void FreeUnusedPicture();
  UploadState PrepareUpload() override;
  void AtUploaded() override;

  Painter painter;
  State state = State::Idle;
  bool isUrgent = false;  // true after PaintNow: the picture is also uploaded to the graphics card at once
};

// Returns a texture that `painter` paints later.
Owned<Texture> MakeLater(int width, int height, DeferredTexture::Painter painter);
// Turns a finished picture into a texture that only the graphics card keeps.
Owned<Texture> KeepOnGpuOnly(Owned<Texture> picture);

}  // namespace engine
