class Square:
    def __init__(self, s):
        self.side = s

    def area(self):
        return self.side * self.side


def run():
    s = 0
    for i in range(300000):
        o = Square(i % 10)
        s = s + o.area()
    return s


print(run())
