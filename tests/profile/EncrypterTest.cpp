#include "engine/net/Ciphers.h"
#include "game/profile/Encrypter.h"
#include "tests/World.h"

// Servers and stored files rely on the format, and on the default key in assets/servers.json. This text was encrypted by another
// program. Its first byte, 0x31, chooses which 8 characters of the key are used; the second one, 0x0D, which byte of each block is
// negated.
TEST(Encrypter, ReadsTheFormatOfStoredFiles) {
  constexpr const char* encrypted = "MQ0AAAAAAAHufy28A9Z+zA==";
  for (const char* key : {"", "7 chars"})  // keys of fewer than 8 characters stand for the default key
    EXPECT_EQ(Encrypter::DecryptFromString(encrypted, key), "{\"a\":1}");
}

TEST(Encrypter, DecryptsWhatItHasEncrypted) {
  for (const char* key : {"", "exactly8", "20 characters or more"})
    for (size_t length : {1, 8, 9, 1000}) {
      const std::string text(length, 'x');
      EXPECT_EQ(Encrypter::DecryptFromString(Encrypter::EncryptToString(text, key), key), text);
    }
}

TEST(Encrypter, EncryptsTheSameTextDifferentlyEachTime) {
  EXPECT_NE(Encrypter::EncryptToString("text", "exactly8"), Encrypter::EncryptToString("text", "exactly8"));
}

// A block has 8 bytes. The initialisation vector takes the first block.
TEST(Encrypter, FillsTheLastBlock) {
  const std::pair<size_t, size_t> sizes[] = {{1, 16}, {8, 16}, {9, 24}, {1000, 1008}};
  for (const auto& [textSize, encryptedSize] : sizes) {
    const std::string encrypted = Encrypter::EncryptToString(std::string(textSize, 'x'), "exactly8");
    EXPECT_EQ(engine::FromBase64(encrypted).size(), encryptedSize) << textSize;
  }
}
