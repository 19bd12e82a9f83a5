#include <gmock/gmock.h>

#include <filesystem>

int main(int argc, char** argv) {
  testing::InitGoogleMock(&argc, argv);
  std::filesystem::current_path(CHECKOUT);  // SOURCE_DIR counts on it
  return RUN_ALL_TESTS();
}
