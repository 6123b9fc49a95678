class Point:
    def __init__(self):
        self.x1 = 1
        self.y1 = 2

    def move(self, d):
        self.x1 = self.x1 + d
        self.y1 = self.y1 - d
        return self.x1


point = Point()


def run():
    s = 0
    for i in range(2000000):
        s = s + point.move(1) + point.y1
    return s


print(run())
