// The slide player of the service. Every kind of deck runs it: kinds below 11 get it from the client, the pages of
// the others load it themselves. It calls window.myHtmlPpt and is driven through syncClient, slidePlayer and
// widgetCtrl.
(function () {
  'use strict';

  const stripWidth = 270;
  const stepTime = 400; // ms
  const againTime = 1000;
  const catchUpTime = 1000;
  const svg = 'http://www.w3.org/2000/svg';

  const element = (name, style, parent) => {
    const made = document.createElement(name);
    Object.assign(made.style, style);
    if (parent)
      parent.append(made);
    return made;
  };

  // Any user may have made it: what isn't part of a drawing could run scripts here.
  const drawingIn = text => {
    const root = new DOMParser().parseFromString(text, 'image/svg+xml').documentElement;
    for (const part of root.querySelectorAll('*')) {
      if (part.namespaceURI !== svg || part.localName === 'script')
        part.remove();
    }
    return root.namespaceURI === svg ? root : document.createElementNS(svg, 'svg');
  };

  class SlidePlayer {
    // root: address of the deck's folder, with a slash at its end.
    constructor(root, slides) {
      this.root = root;
      this.slides = slides;
      this.pictures = slides.map(() => null);
      this.index = 0; // counted over all slides
      this.step = 0;
      this.playing = null; // the timer of the step that comes in
      this.sound = new Audio();
      this.classSound = {sound: '', soundStart: 0}; // its name, and when it was pressed
      this.sound.onended = () => { // the others' end later, when the leader may have gone on
        if (this.isOwnSound) {
          this.playSound('');
          this.report();
        }
      };
      this.buildPage();
    }

    buildPage() {
      element('style', {}, document.head).textContent
        = '::-webkit-scrollbar { width: 8px } ::-webkit-scrollbar-thumb { background: #4a5160; border-radius: 4px }';
      Object.assign(document.body.style, {margin: 0, overflow: 'hidden', background: '#252525', userSelect: 'none'});
      this.stage = element('div', {position: 'fixed', inset: 0}, document.body);
      this.stage.addEventListener('click', event => this.onClick(event));
      const panel = {position: 'fixed', display: 'none', background: '#1d2026', color: '#d5dae5',
        font: '14px sans-serif', overflow: 'auto', boxSizing: 'border-box'};
      this.strip = element('div', {...panel, top: 0, bottom: 0, left: 0, width: stripWidth + 'px', padding: '12px'},
        document.body);
      this.notes = element('div', {...panel, left: 0, right: 0, bottom: 0, height: '25%', padding: '16px'},
        document.body);
    }

    async start() {
      myHtmlPpt.getPptBaseInfo(info => {
        this.isInClass = JSON.parse(info).isClassRoom;
        this.layOut();
      });
      await this.fetchSlide(0);
      this.show();
      myHtmlPpt.updateTotalPage(this.slides.filter(slide => slide.show).length);
      this.caughtUpAt = performance.now() + catchUpTime;
      myHtmlPpt.edpSlideFinish();
      myHtmlPpt.getDisplayPage(String(this.index));
      for (let i = 1; i < this.slides.length; ++i)
        await this.fetchSlide(i).catch(console.error); // it comes once somebody turns to it
    }

    async fetchSlide(index) {
      if (this.pictures[index])
        return;
      const answer = await fetch(this.root + this.slides[index].thmb.src);
      if (!answer.ok)
        throw new Error('slide ' + (index + 1) + ': ' + answer.status);
      const text = await answer.text();
      if (this.pictures[index])
        return;
      const picture = drawingIn(text);
      Object.assign(picture.style, {position: 'absolute', width: '100%', height: '100%'});
      this.pictures[index] = picture;
    }

    // --- What is shown

    steps() {
      return this.pictures[this.index] ? this.pictures[this.index].querySelectorAll('.step') : [];
    }

    show() {
      const picture = this.pictures[this.index];
      if (!picture) {
        const wanted = this.index;
        this.fetchSlide(wanted)
          .catch(() => new Promise(done => setTimeout(done, againTime))) // the service may be back then
          .then(() => wanted === this.index && this.show());
        return;
      }
      if (this.stage.firstChild !== picture)
        this.stage.replaceChildren(picture);
      this.steps().forEach((part, number) => {
        part.style.transition = this.playing ? `opacity ${stepTime}ms` : '';
        part.style.opacity = number < this.step ? 1 : 0;
      });
      this.notes.textContent = this.slides[this.index].note.text;
      const outlined = this.strip.children[this.index];
      if (!outlined || outlined.style.outline)
        return;
      for (const row of this.strip.children)
        row.style.outline = row === outlined ? '3px solid #5a8fff' : '';
      this.revealRow();
    }

    revealRow() {
      this.strip.children[this.index].scrollIntoView({block: 'nearest'});
    }

    setPlaying(playing) {
      clearTimeout(this.playing);
      const was = this.playing !== null;
      this.playing = playing ? setTimeout(() => this.setPlaying(false), stepTime) : null;
      if (was !== playing)
        myHtmlPpt.getAnimationStates(String(playing));
    }

    // --- What the user does. The others' players hear of it.

    report() {
      myHtmlPpt.getHtmlPptStatus(JSON.stringify({
        mouseEvent: {eventType: '', targetId: '', eventData: {}},
        isPlay: this.playing !== null,
        progress: [this.index + 1, this.step, 0],
        ...this.classSound,
      }));
    }

    goTo(index, step) {
      if (!this.slides[index])
        return;
      const turned = index !== this.index;
      this.index = index;
      this.step = Math.min(step, this.pictures[index] ? this.steps().length : 0);
      if (turned)
        this.playSound('');
      this.report();
      this.show();
      if (turned)
        myHtmlPpt.getDisplayPage(String(index));
    }

    neighbour(direction) {
      let index = this.index + direction;
      while (this.slides[index] && !this.slides[index].show)
        index += direction;
      return index;
    }

    forward() {
      if (this.step >= this.steps().length)
        return this.goTo(this.neighbour(1), 0);
      this.setPlaying(true);
      this.goTo(this.index, this.step + 1);
    }

    // What hasn't come in yet comes first: a class whose teacher only turns slides would never see it.
    nextSlide() {
      if (this.step < this.steps().length)
        this.goTo(this.index, Infinity);
      else
        this.goTo(this.neighbour(1), 0);
    }

    back() {
      this.setPlaying(false);
      if (this.step > 0)
        this.goTo(this.index, this.step - 1);
      else
        this.goTo(this.neighbour(-1), Infinity);
    }

    onClick(event) {
      const part = event.target.closest('[data-link], [data-video], [data-sound]');
      if (!part)
        return this.forward();
      const {link, video, sound, name, resolution} = part.dataset;
      if (link) {
        myHtmlPpt.linkView(link);
      } else if (video) {
        const path = new URL(this.root + video).pathname;
        myHtmlPpt.playVideo(JSON.stringify({filename: name, fileUrl: path.slice(1), resolution, thumbnail: ''}));
      } else {
        this.playSound(this.sound.paused ? sound : '');
        this.report();
      }
    }

    playSound(name) {
      this.isOwnSound = name !== '';
      this.classSound = {sound: name, soundStart: name ? Date.now() : 0};
      this.hear(name);
    }

    hear(name) {
      if (!name)
        return this.sound.pause();
      this.sound.src = this.root + name;
      this.sound.play().catch(console.error);
    }

    // --- What another member's player has reported

    apply(status) {
      const [page, step] = status.progress;
      if (!this.slides[page - 1])
        return;
      const turned = page - 1 !== this.index;
      this.index = page - 1;
      this.step = step;
      this.setPlaying(Boolean(status.isPlay));
      this.show();
      const {sound = '', soundStart = 0} = status;
      if (sound !== this.classSound.sound || soundStart !== this.classSound.soundStart) {
        this.isOwnSound = false;
        this.classSound = {sound, soundStart};
        // A member who comes later would hear it from its start, alone, after the class has heard it.
        this.hear(performance.now() < this.caughtUpAt ? '' : sound);
      }
      if (turned)
        myHtmlPpt.getDisplayPage(String(this.index));
    }

    // --- Panels of the page

    showStrip(visible) {
      if (!this.strip.firstChild) {
        for (const [index, slide] of this.slides.entries()) {
          const row = element('img', {display: slide.show ? 'block' : 'none', width: '100%', marginBottom: '12px',
            cursor: 'pointer'}, this.strip);
          row.onload = () => this.revealRow(); // it had no height before
          row.src = this.root + slide.thmb.src;
          row.title = slide.title;
          row.onclick = () => this.goTo(index, 0);
        }
      }
      this.strip.style.display = visible ? 'block' : 'none';
      this.layOut();
      this.show();
      myHtmlPpt.updateSlidesThmbsWidth(stripWidth);
    }

    showNotes(visible) {
      this.notes.style.display = visible ? 'block' : 'none';
      this.layOut();
    }

    // In a class the panels lie over the slide, which stays under the boards of all members. Outside they lie beside it.
    layOut() {
      if (this.isInClass !== false)
        return;
      const width = `min(${stripWidth}px, 33vw)`;
      const left = this.strip.style.display === 'none' ? 0 : width;
      this.strip.style.width = width;
      this.notes.style.left = left;
      this.stage.style.left = left;
      this.stage.style.bottom = this.notes.style.display === 'none' ? 0 : this.notes.style.height;
    }

    placeStrip(atRight) {
      Object.assign(this.strip.style, atRight ? {left: 'auto', right: 0} : {left: 0, right: 'auto'});
    }
  }

  const commands = {
    gotoPreviousSlide: player => player.goTo(player.neighbour(-1), Infinity),
    gotoNextSlide: player => player.nextSlide(),
    gotoPreviousStep: player => player.back(),
    gotoNextStep: player => player.forward(),
    gotoTargetSlide: (player, index) => player.goTo(index, 0),
    play: player => player.forward(),
    pause: player => player.setPlaying(false),
    deepDo: (player, command) => commands[command](player),
    setSlidesThmbsDirection: (player, direction) => player.placeStrip(direction === '1'),
    setEdit: () => {},
  };

  window.startSlides = (root, slides) => {
    const player = new SlidePlayer(root, slides);
    window.syncClient = {
      apiNode: (command, argument) => commands[command](player, argument),
      setSyncStatus: status => player.apply(JSON.parse(status)),
    };
    window.slidePlayer = {
      slides,
      position: () => [player.index, player.step],
      slidesThmbs: {visible: visible => player.showStrip(visible)},
      slidesNotes: {visible: visible => player.showNotes(visible)},
    };
    window.widgetCtrl = {audioVolume: volume => { player.sound.volume = volume; }};
    player.start().catch(error => myHtmlPpt.pptError(404, error.message));
  };

  // Pages that bring their own player bind the client to it themselves.
  window.bindClient = () => new Promise(resolve => {
    new QWebChannel(qt.webChannelTransport, channel => {
      window.myHtmlPpt = channel.objects.myHtmlPpt;
      myHtmlPpt.loadHtmlFinished();
      resolve();
    });
  });
})();
