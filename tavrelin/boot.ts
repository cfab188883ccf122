import '../tarnel/kit.css';
import App from './app.ts';

App.create({});
