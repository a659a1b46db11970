#pragma once
#include <functional>
#include <string>
#include "engine/render/Camera.h"
#include "engine/render/Display.h"
#include "engine/render/Texture.h"
#include "engine/storage/Files.h"
#include "engine/window/Screen.h"
#include "game/race/cameras/CarCamera.h"
#include "tests/race/DriveToTheEnd.h"

// Helpers for tests that render a race and compare its frames.

constexpr int pictureWidth = 640, pictureHeight = 360;  // pixels

// Renders what the camera sees, and returns the picture.
inline engine::Owned<engine::Texture> PictureOf(engine::Camera& camera) {
  const engine::Ref<engine::RenderTexture> picture = engine::RenderTexture::Borrow(pictureWidth, pictureHeight);
  camera.target = picture;
  camera.Render();
  camera.target = nullptr;
  engine::Owned<engine::Texture> copy = picture->Read();
  engine::RenderTexture::GiveBack(picture);
  return copy;
}

// Saves the picture in the folder VEXA_ROAD_ALBUM, if that is set.
inline void SavePicture(const engine::Texture& picture, const std::string& name) {
  const std::string album = TextVariable("ALBUM");
  if (!album.empty()) engine::Files::WriteAllBytes(album + "/" + name + ".png", picture.EncodePng({.withAlpha = false}));
}

// Lets a practised player drive the race with this number, and calls afterFrame after each frame. Only the frames are rendered for
// which afterFrame calls PictureOf. If there is no such race, marks the test as skipped and returns.
inline void DriveAndRender(int number, const std::function<void(SheetRace& session, engine::Camera& camera)>& afterFrame) {
  if (!SheetRace::Numbered(number)) GTEST_SKIP();
  engine::Screen::SetDeviceSize(pictureWidth, pictureHeight);
  engine::Display::Open(engine::Display::Kind::OffScreen);
  engine::Display::SetUnwatched(true);  // frames aren't drawn by themselves
  // A block, since the race must be gone before the display closes.
  {
    SheetRace session(*SheetRace::Numbered(number));
    if (session.StartForSimulatedPlayer())
      DriveToTheEnd(session, practised, /*timeLimit=*/120, [&] { afterFrame(session, *session.race->Camera()->Camera()); });
    else ADD_FAILURE() << session.row.id << " didn't start";
  }
  engine::Reset();
  engine::Display::Close();
}
