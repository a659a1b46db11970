#include "engine/net/Ciphers.h"
#include "game/profile/Encrypter.h"
#include "tests/World.h"

static constexpr const char* defaultKey = "";  // keys of fewer than 8 characters stand for the default key in assets/servers.json
static constexpr const char* ownKey = "exactly8";

// Servers and stored files rely on the format and on the default key. This text was encrypted by another program. Its first byte,
// 0x31, chooses which 8 characters of the key are used; the second one, 0x0D, which byte of each block is negated.
TEST(Encrypter, ReadsTheFormatOfStoredFiles) {
  constexpr const char* encrypted = "MQ0AAAAAAAHufy28A9Z+zA==";
  for (const char* key : {defaultKey, "7 chars"}) EXPECT_EQ(Encrypter::DecryptFromString(encrypted, key), "{\"a\":1}");
}

TEST(Encrypter, DecryptsWhatItHasEncrypted) {
  for (const char* key : {defaultKey, ownKey, "20 characters or more"})
    for (const size_t length : {1, 8, 9, 1000}) {
      const std::string text(length, 'x');
      EXPECT_EQ(Encrypter::DecryptFromString(Encrypter::EncryptToString(text, key), key), text);
    }
}

TEST(Encrypter, EncryptsTheSameTextDifferentlyEachTime) {
  EXPECT_NE(Encrypter::EncryptToString("text", ownKey), Encrypter::EncryptToString("text", ownKey));
}

// A block has 8 bytes. The first one contains the initialisation vector.
TEST(Encrypter, FillsTheLastBlock) {
  const auto encryptedSize = [](size_t textSize) {
    return engine::FromBase64(Encrypter::EncryptToString(std::string(textSize, 'x'), ownKey)).size();
  };
  EXPECT_EQ(encryptedSize(1), 16);
  EXPECT_EQ(encryptedSize(8), 16);
  EXPECT_EQ(encryptedSize(9), 24);
  EXPECT_EQ(encryptedSize(1000), 1008);
}
