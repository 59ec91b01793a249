/*
 * Gives two of the thread calls empty bodies; both return at once.
 */
#include "platform/threads.h"
namespace platform {
void enter() {}
void detach_current() {}
}  // namespace platform
