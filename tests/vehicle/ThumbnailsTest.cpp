/*
 * Renders pictures off screen and checks their pixels, and also that the camera or car used for
 * them is left as it was. The tests that look at a picture open a display before rendering and
 * close it as soon as they own the texture, whose pixels remain readable. Brightness is judged by
 * the average green of the opaque pixels.
 */
#include <cstdint>
#include "engine/render/Camera.h"
#include "engine/render/Display.h"
#include "game/vehicle/assembly/ThumbnailGenerator.h"
#include "game/vehicle/assembly/VehicleThumbnails.h"
#include "tests/World.h"
#include "tests/vehicle/BuiltCar.h"

using namespace engine;
using namespace KovraEngine::Vehicles;

TEST(ThumbnailGenerator, RendersTheViewOfACamera) {
  constexpr int width = 40, height = 20;
  Display::Open(Display::Kind::OffScreen);
  const Ref<Camera> camera = world::Make<Camera>();
  camera->cullingMask = 0;  // Create has to restore this mask
  const Owned<Texture> picture = ThumbnailGenerator::Create(/*background=*/{1, 0, 0, 1}, width, height, *camera);
  Display::Close();
  EXPECT_EQ(picture->Width(), width);
  EXPECT_EQ(picture->Height(), height);
  constexpr uint32_t red = 0xFF0000FF;  // alpha, blue, green, red
  // Pixels are stored row by row: 400 + 20 = 420 is column 20 of row 10.
  const size_t center = width * height / 2 + width / 2;
  // The scene has been given nothing but a camera, so the background must show here, with full red
  // and full alpha.
  EXPECT_EQ(picture->pixels[center], red);
  EXPECT_EQ(camera->cullingMask, 0) << "the camera's settings should be restored";
  EXPECT_FALSE(camera->target) << "the camera should draw to the screen again";
}

// Returns the average green value of opaque pixels, from 0 to 255.
static int64_t AverageGreen(const Texture& picture) {
  int64_t sum = 0, count = 0;
  for (const uint32_t pixel : picture.pixels) {
    // The shift comes before the mask: 0xFF007600 gives a green of 0x76, which is 118. Alpha is
    // the top byte and needs no mask.
    const uint32_t green = pixel >> 8 & 255, alpha = pixel >> 24;
    // Pixels that are partly transparent, such as smoothed edges, would distort the average.
    if (alpha < 255) continue;
    sum += green;
    ++count;
  }
  // A picture without opaque pixels counts as 0, which avoids a division by zero and fails the
  // brightness test.
  return count > 0 ? sum / count : 0;
}

// The light comes from behind the camera, as in the garage.
TEST(VehicleThumbnails, ShowTheLitSide) {
  Display::Open(Display::Kind::OffScreen);
  const Owned<Texture> picture =
      VehicleThumbnails::CaptureFavouriteThumb(VehicleDescriptor("Car=civic;Paint=paint_gloss_yellowbright"), 128);
  Display::Close();
  constexpr int greenIfLitFromBehind = 118;
  EXPECT_GT(AverageGreen(*picture), greenIfLitFromBehind + 8);
}

TEST(VehicleThumbnails, LeaveTheCarWhereItWas) {
  const Ref<Vehicle> car = VehicleBuilder::Build("Car=civic", VehicleThumbnails::BuildOptions());
  Transform& transform = *car->object->Transform();
  const Vector3 position{1, 2, 3};
  const Quaternion rotation = AngleAxis(40, Vector3Up);
  // Away from the origin and turned, so that a car put back to a default pose would be noticed.
  transform.SetPositionAndRotation(position, rotation);
  VehicleThumbnails::CaptureFavouriteThumb(car, 16);
  EXPECT_LT(Distance(transform.Position(), position), .01f);
  EXPECT_LT(Angle(transform.Rotation(), rotation), .1f);
}
