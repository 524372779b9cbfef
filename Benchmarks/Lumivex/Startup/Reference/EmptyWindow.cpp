/*
 * Opens a window and clears it to blue with OpenGL. The context is made at the first exposure, and
 * later ones paint with it again.
 */
#include <QGuiApplication>
#include <QOpenGLContext>
#include <QOpenGLFunctions>
#include <QWindow>

// The least that a program with a picture in its window can do.
class EmptyWindow : public QWindow {
public:
    EmptyWindow() {
        setSurfaceType(OpenGLSurface);
        QSurfaceFormat format;
        format.setVersion(4, 5);
        format.setProfile(QSurfaceFormat::CoreProfile);
        setFormat(format);
        context.setFormat(format);
        resize(1920, 1080);
    }

protected:
    void exposeEvent(QExposeEvent*) override {
        // Qt also sends this event when the window gets hidden. Once the context is valid,
        // create() is skipped; it must be current before any OpenGL call below.
        if (!isExposed() || (!context.isValid() && !context.create()) || !context.makeCurrent(this))
            return;
        context.functions()->glClearColor(0, 0, 1, 1);
        context.functions()->glClear(GL_COLOR_BUFFER_BIT);
        context.swapBuffers(this);
    }

private:
    QOpenGLContext context;
};

int main(int count, char** arguments) {
    QGuiApplication application(count, arguments);
    EmptyWindow window;
    window.show();
    return application.exec();
}
