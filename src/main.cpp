#include <cstdio>

int main() {
  std::puts("Zorvane");
  return 0;
}
