#include "engine/net/Ciphers.h"
#include "game/profile/Encrypter.h"
#include "tests/World.h"

TEST(Encrypter, UsesTheFormatThatServersAndStoredFilesRelyOn) {
  // Encrypted by another program, with 8 bytes of the default key from byte 24 on, and with byte 5 of each block negated.
  // A key of fewer than 8 characters counts as none.
  EXPECT_EQ(Encrypter::DecryptFromString("MQ0AAAAAAAHufy28A9Z+zA==", ""), "{\"a\":1}");
  EXPECT_EQ(Encrypter::DecryptFromString("MQ0AAAAAAAHufy28A9Z+zA==", "7 chars"), "{\"a\":1}");

  for (const char* key : {"", "exactly8", "a session's id of 20"})
    for (size_t length : {1, 8, 9, 1000}) {
      const std::string text(length, 'x'), sealed = Encrypter::EncryptToString(text, key);
      constexpr size_t block = 8;  // bytes, also of the initialisation vector, which comes first
      const size_t blocks = 1 + (length + block - 1) / block;
      EXPECT_EQ(engine::FromBase64(sealed).size(), blocks * block);
      EXPECT_NE(sealed, Encrypter::EncryptToString(text, key));  // uses another initialisation vector each time
      EXPECT_EQ(Encrypter::DecryptFromString(sealed, key), text);
    }
}
