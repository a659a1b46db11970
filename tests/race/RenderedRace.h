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
  const engine::Ref<engine::RenderTexture> target = engine::RenderTexture::Borrow(pictureWidth, pictureHeight);
  camera.target = target;
  camera.Render();
  camera.target = nullptr;
  engine::Owned<engine::Texture> picture = target->Read();
  engine::RenderTexture::GiveBack(target);
  return picture;
}

// Saves the picture in the folder VEXA_ROAD_ALBUM, if that is set.
inline void SavePicture(const engine::Texture& picture, const std::string& name) {
  const std::string album = TextVariable("ALBUM");
  if (!album.empty()) engine::Files::WriteAllBytes(album + "/" + name + ".png", picture.EncodePng({.withAlpha = false}));
}

using AfterFrame = std::function<void(SheetRace& session, engine::Camera& camera)>;

// Lets a practised player drive the race, and calls afterFrame after each frame.
inline void DriveWithCamera(DRace& rules, const AfterFrame& afterFrame) {
  SheetRace session(rules);
  ASSERT_TRUE(session.StartForSimulatedPlayer()) << rules.id;
  DriveToTheEnd(session, practised, /*timeLimit=*/120, [&] { afterFrame(session, *session.race->Camera()->Camera()); });
}

// Like DriveWithCamera, but for the race with this number, and with an invisible display. Renders only the frames for which
// afterFrame calls PictureOf. If there is no such race, marks the test as skipped and returns.
inline void DriveAndRender(int number, const AfterFrame& afterFrame) {
  const engine::Row<DRace> rules = SheetRace::Numbered(number);
  if (!rules) GTEST_SKIP();
  engine::Screen::SetDeviceSize(pictureWidth, pictureHeight);
  engine::Display::Open(engine::Display::Kind::OffScreen);
  engine::Display::SetUnwatched(true);  // frames aren't drawn by themselves
  DriveWithCamera(*rules, afterFrame);
  engine::Reset();  // destroys meshes and textures while the display is still open
  engine::Display::Close();
}
