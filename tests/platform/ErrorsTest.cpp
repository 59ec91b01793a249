/*
 * Checks how system error numbers become the numbers that callers compare, and how those become
 * texts. Each case clears the former error, sets errno, adopts it and reads the result back.
 */
#include "platform/errors.h"

#include <cerrno>

namespace {

using namespace platform;

TEST(Errors, SystemNumbersBecomeThoseThatCallersCompare) {
  const struct {
    int error;
    uint32_t number;
  } cases[] = {{ENOENT, 2},  {ENOTDIR, 3},  {EACCES, 5},   {EISDIR, 5},         {EBADF, 6},    {ENOMEM, 8},
               {EINVAL, 87}, {ENOSPC, 112}, {EEXIST, 183}, {ENAMETOOLONG, 206}, {ELOOP, 20040}};
  for (const auto& c : cases) {
    clear_errors();
    errno = c.error;
    adopt_errno();
    EXPECT_EQ(last_error(), c.number) << c.error;
  }
  errno = 0;
  adopt_errno();
  // An errno of 0 changes nothing: 20040 is left from the last case, ELOOP, which is 20000 + 40.
  EXPECT_EQ(last_error(), 20040u);

  // The last error belongs to a thread, so a new one starts at 0.
  std::thread([] { EXPECT_EQ(last_error(), 0u); }).join();
}

TEST(Errors, TextsNameTheModuleAndEndTheLine) {
  std::string text;
  ASSERT_TRUE(error_text(126, text));
  EXPECT_THAT(text, testing::HasSubstr("%1"));
  ASSERT_TRUE(error_text(126, text, "KVHF.DLL"));
  EXPECT_THAT(text, testing::AllOf(testing::HasSubstr("KVHF.DLL"), testing::EndsWith(".\r\n")));
  ASSERT_TRUE(error_text(20000 + ELOOP, text));
  EXPECT_EQ(text, std::string(strerror(ELOOP)) + "\r\n");

  for (const uint32_t unknown : {1u, 20000u, 20000u + 4000, 0x80070057u, ~0u})
    EXPECT_FALSE(error_text(unknown, text)) << unknown;
}

}  // namespace
