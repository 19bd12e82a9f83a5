#include <gmock/gmock.h>

#include <cstdlib>
#include <filesystem>

int main(int argc, char** argv) {
  testing::InitGoogleMock(&argc, argv);
  setenv("TZ", "UTC0", 1);  // a morning in one zone is yesterday in another
  std::filesystem::current_path(CHECKOUT);  // SOURCE_DIR counts on it
  return RUN_ALL_TESTS();
}
