#include "engine/net/Ciphers.h"
#include "engine/render/Texture.h"
#include "engine/storage/Files.h"
#include "engine/storage/Tar.h"
#include "tests/HttpServer.h"
#include "tests/World.h"
#include "toolkit/assets/AssetBundles.h"

using namespace engine;
using Manager = AssetBundleManager;

namespace {

// A file server with one bundle: a picture and a template.
struct Bundles : testing::Test {
  std::string archive;
  std::string hash;
  std::string address;
  int asked = 0;
  HttpServer server;
  world::CapturedLog logged;

  Bundles() {
    const std::vector<uint8_t> picture = Texture::Create(4, 4)->EncodePng();
    archive =
        WriteTar({{"Textures/Sky_Night.png", {picture.begin(), picture.end()}}, {"widgets/Lamp.json", R"({ "rect": "fill" })"}});
    hash = ToHex(Md5(archive));
    server.Get("/Android/town", [this](const httplib::Request&, httplib::Response& answer) {
      ++asked;
      answer.set_content(archive, "application/x-tar");
    });
    server.Start();
    address = server.Address();
    Manager::ClearCache();
  }

  // Loads that version of the bundle. Returns the error that the callback gets, "" after a success.
  std::string Load(const std::string& version) {
    std::optional<std::string> end;
    Manager::LoadBundle("town", address, version, Then([&](const std::string&, bool isLoaded, const std::string& error) {
      EXPECT_EQ(isLoaded, error.empty() || error == "Already loaded");
      end = error;
    }));
    EXPECT_TRUE(world::Await([&] { return bool(end); }));
    return end.value_or("no answer");
  }
};

}  // namespace

TEST_F(Bundles, DownloadOncePerVersionAndUnloadByName) {
  EXPECT_NE(Load(std::string(32, 'a')), "") << "another version";
  EXPECT_EQ(Manager::GetCacheSize(), 0);
  EXPECT_EQ(Load(hash), "");
  EXPECT_EQ(Load(hash), "Already loaded");
  EXPECT_EQ(Manager::GetAssetNamesInBundle("town"), (std::vector<std::string>{"lamp", "sky_night"}));
  const Ref<Texture> sky = Manager::LoadAsset<Texture>("Sky_Night", "");
  ASSERT_TRUE(sky);
  ASSERT_EQ(sky, Manager::LoadAsset<Texture>("sky_night", "town"));
  EXPECT_TRUE(Manager::LoadAsset<SceneObject>("lamp", "town"));
  EXPECT_FALSE(Manager::LoadAsset<Texture>("lamp", "town"));

  Manager::UnloadBundle("town", false);
  EXPECT_TRUE(sky);
  EXPECT_FALSE(Manager::IsBundleLoaded("town"));
  EXPECT_TRUE(Manager::IsAssetInBundle("lamp", "town"));
  EXPECT_TRUE(world::Await([&] { return Manager::IsBundleCached("town", address, hash); }));
  EXPECT_EQ(Load(hash), "");
  EXPECT_EQ(asked, 2) << "the second time it was there";
  EXPECT_FALSE(sky) << "a bundle that is loaded again has new assets";

  Manager::UnloadBundle("town", true);
  for (const std::string& file : Files::List(Files::DataFolder() + "/AssetBundles")) Files::WriteAllText(file, "half of it");
  EXPECT_EQ(Load(hash), "");
  EXPECT_EQ(asked, 3) << "a damaged one is fetched again";
}

TEST_F(Bundles, AnAssetWaitsForItsBundle) {
  int answers = 0;
  const auto ask = [&](const char* asset, bool isThere) {
    Manager::LoadAssetAsync<Texture>(Then([&answers, isThere](Ref<Texture> picture) {
      ++answers;
      EXPECT_EQ(bool(picture), isThere);
    }),
        asset, "town", address, hash);
  };
  ask("sky_night", true);
  ask("sky_night", true);
  ask("sky_day", false);
  EXPECT_TRUE(world::Await([&] { return answers == 3; }));
  EXPECT_EQ(asked, 1);
}

TEST(Tar, RejectsDamagedArchivesAndPathsOutsideThem) {
  const TarFiles files{{"a/b.txt", std::string(700, 'x')}, {"c", ""}};
  EXPECT_EQ(ReadTar(WriteTar(files)), files);
  std::string damaged = WriteTar(files);
  damaged[130] ^= 1;
  EXPECT_THROW(ReadTar(damaged), std::invalid_argument);
  EXPECT_THROW(ReadTar(WriteTar({{"../c", "x"}})), std::invalid_argument);
  EXPECT_TRUE(ReadTar("").empty());
}
