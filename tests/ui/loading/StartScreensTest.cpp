#include "engine/core/Assets.h"
#include "game/profile/server/ServerSettings.h"
#include "tests/HttpServer.h"
#include "tests/toolkit/framework/Interface.h"
#include "toolkit/framework/MessagePopup.h"

using namespace engine;

struct StartScreens : Interface {
  StartScreens() : Interface(false) {
    Templates::SetText("screens/StartupScreen", ReadAsset("templates/screens/StartupScreen.json"));
  }
};

TEST_F(StartScreens, WhoeverCantReachTheServerIsToldAndTriesAgain) {
  HttpServer refusing;
  refusing.Put("/.*", [](const httplib::Request&, httplib::Response& reply) {
    reply.set_content(R"({"error": 24, "message": "not today"})", "text/plain");
  });
  refusing.Start();
  Storage::ServerSettings().SetServerURL(refusing.Address() + "/");
  ASSERT_TRUE(world::Await([&] { return popups->IsPopupOpen(UIPopupType::Message); }));
  world::Play(1);
  EXPECT_EQ(UIScreenManager::CurrentScreen(), UIScreenType::Startup);
  Storage::ServerSettings().SetServerURL("");  // the game's own
  popups->GetPopupInstance<UI::Popups::MessagePopup>(UIPopupType::Message)->OnConfirmPressed();
  EXPECT_TRUE(world::Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::UpdatingContent; }));
}
