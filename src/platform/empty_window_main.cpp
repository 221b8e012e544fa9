// The least that a program with a main window can be: what start_bench measures ours against. Like ours, it
// writes a byte to BREVANTO_READY_FD when it has been painted.

#include <unistd.h>

#include <QApplication>
#include <QMainWindow>
#include <QScreen>
#include <QTimer>

namespace {

class EmptyWindow : public QMainWindow {
protected:
  void paintEvent(QPaintEvent*) override {
    // From the loop, so that the paint has reached the screen.
    QTimer::singleShot(0, [] {
      QApplication::exit(write(qEnvironmentVariableIntValue("BREVANTO_READY_FD"), "\n", 1) != 1);
    });
  }
};

}  // namespace

int main(int argc, char** argv) {
  const QApplication application(argc, argv);
  EmptyWindow window;
  window.setGeometry(window.screen()->availableGeometry());
  window.show();
  return QApplication::exec();
}
