// On Debian 12, clang 18 and later tell that the library's own stable_sort calls what is deprecated.
#pragma clang diagnostic push
#pragma clang diagnostic ignored "-Wdeprecated-declarations"
#include <algorithm>
#pragma clang diagnostic pop
