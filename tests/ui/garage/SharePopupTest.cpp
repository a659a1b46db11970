/*
 * Opens the preview of a car's picture, confirms it, and checks the files on disk and the message
 * to the player. Each test first prepares the pictures folder: one puts an earlier picture into
 * it, the other puts a file in its place. HOME is redirected while the fixture lives, and restored
 * afterwards.
 */
#include "engine/storage/Files.h"
#include "tests/ui/garage/Garages.h"
#include "ui/garage/SharePopup.h"

using namespace engine;
using namespace world;

namespace {

// The player can save a picture of a car. The tests save it in their data folder, not in the user's home folder.
struct SharedPicture : Garages {
  SharedPicture() { setenv("HOME", Files::DataFolder().c_str(), /*overwrite=*/true); }
  ~SharedPicture() override { setenv("HOME", originalHome.c_str(), /*overwrite=*/true); }

  static Ref<UI::Popups::SharePopup> OpenPreview() {
    const auto popup = UI::Popups::SharePopup::Show(Car("civic"), *Car("civic")->GetDefaultDescriptor());
    Play(1);
    return popup;
  }

  // Member initialisers run before the constructor's body, so this still reads the original HOME.
  // The check is needed because a std::string can't be built from a null pointer.
  const std::string originalHome = getenv("HOME") ? getenv("HOME") : "";
};

}  // namespace

TEST_F(SharedPicture, IsSavedUnderANewNameThatIsShown) {
  const std::string earlierPath = Files::PicturesFolder() + "/Vexa Road civic.png";
  const std::string newPath = Files::PicturesFolder() + "/Vexa Road civic 2.png";
  const std::string earlierPicture = "a picture of the car's earlier look";
  Files::WriteAllText(earlierPath, earlierPicture);

  const auto preview = OpenPreview();
  for (int press = 0; press < 2; ++press) preview->OnConfirmPressed();  // the second press has no effect
  EXPECT_TRUE(Await([&] { return popups->IsPopupOpen(UIPopupType::Message); }));
  Play(1);
  // The reference turns false once the popup is destroyed.
  EXPECT_FALSE(preview) << "the preview stays open";
  EXPECT_TRUE(Files::Exists(newPath));
  EXPECT_EQ(Files::ReadAllText(earlierPath), earlierPicture);
  EXPECT_THAT(Texts(popups->CurrentPopup()->object), testing::Contains(testing::HasSubstr(newPath)));
}

TEST_F(SharedPicture, CanBeSavedAgainAfterAFailure) {
  // A plain file of this name keeps the folder from being created, so the picture can't be
  // written.
  Files::WriteAllText(Files::DataFolder() + "/Pictures", "a file where the folder should be");
  const auto preview = OpenPreview();
  preview->OnConfirmPressed();
  EXPECT_TRUE(Await([&] { return popups->IsPopupOpen(UIPopupType::Message); }));
  Play(1);
  // A message opens after a success too. What differs after a failure is that the preview
  // survives.
  EXPECT_TRUE(preview) << "the player can't try again";
}
