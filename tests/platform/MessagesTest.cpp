#include "platform/messages.h"

#include "platform/errors.h"
#include "platform/threads.h"

namespace {

using namespace platform;

TEST(Messages, ComeInOrderByRange) {
  for (const uint32_t number : {5u, 300u, 7u, 301u}) {
    EXPECT_TRUE(post(thread_id(), {.number = number, .a = number + 1}));
  }
  Message message;
  EXPECT_TRUE(take(300, 400, message, false));
  EXPECT_EQ(message.a, 301u);
  std::vector<uint32_t> taken;
  while (take(300, 400, message)) taken.push_back(message.number);
  while (take(0, 0, message)) taken.push_back(message.number);
  EXPECT_EQ(taken, (std::vector<uint32_t>{300, 301, 5, 7}));
}

TEST(Messages, ReachAThreadFromItsStartToItsEnd) {
  uint32_t heard = 0;
  const Ref<Thread> thread = start(
      [](void* data) {
        Message message;
        while (take(0, 0, message) || wait(arrival(), kForever) == 0) {
          *static_cast<uint32_t*>(data) += message.a;
          if (message.number == 2) return;
          message = {};
        }
      },
      &heard, 0, true);
  ASSERT_TRUE(thread);
  EXPECT_TRUE(post(thread_id(*thread), {.number = 1, .a = 10}));
  resume(*thread);
  platform::sleep(2);
  EXPECT_TRUE(post(thread_id(*thread), {.number = 1, .a = 20}));
  EXPECT_TRUE(post(thread_id(*thread), {.number = 2, .a = 30}));
  EXPECT_EQ(wait(thread, kForever), 0u);
  EXPECT_EQ(heard, 60u);
  EXPECT_FALSE(post(thread_id(*thread), {}));
  EXPECT_EQ(last_error(), kBadArgument);
}

TEST(Messages, HaveNumbersForNames) {
  EXPECT_EQ(registered("one"), registered("one"));
  EXPECT_NE(registered("one"), registered("two"));
  EXPECT_EQ(registered("one") & 0xC000, 0xC000u);
}

}  // namespace
